// Part of Vignette.cl, once for each width of wide.h.

kernel void ORVT_WIDE(kernel_vignette)(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_Vignette vignette,
                                       int2 picture, int2 first) {
    const int2 gid = ORVT_WIDE(wide_texel)(), size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    WideFloat color[4];
    read_texels(source, size, gid, color);
    // The vignette spans the whole picture, so its places count from there, while reads and writes
    // stay with gid.
    const int2 p = gid + first;
    // Sixteen lanes from p.x = 32 get 32 to 47; they share one row.
    const ORVT_WIDE(FilmPlaces) places = {p.x + wide_lanes((WideFloat)(0.0f)), (WideFloat)(p.y)};
    expose_in_vignette(color, vignette, picture, places);
    write_texels(destination, size, gid, color);
}
