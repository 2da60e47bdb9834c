/*
 * Lists the panels of the film chain as pairs of a place in the stack and a function that creates
 * the panel. Whoever builds the column walks the span and calls make with the place beside it. The
 * array's order is the order of the panels.
 */
#include "ui/tools/ToolList.h"

#include "ui/tools/BloomTool.h"
#include "ui/tools/ColorHeadTool.h"
#include "ui/tools/ExpandTool.h"
#include "ui/tools/FilmCompressionTool.h"
#include "ui/tools/FilmDamageTool.h"
#include "ui/tools/FilmDeveloperTool.h"
#include "ui/tools/FilmGrainTool.h"
#include "ui/tools/FilmProfileTool.h"
#include "ui/tools/HalationTool.h"
#include "ui/tools/OutputTool.h"
#include "ui/tools/OverscanTool.h"
#include "ui/tools/PrintTool.h"
#include "ui/tools/SourceTool.h"
#include "ui/tools/VignetteTool.h"

namespace {
// Gives each panel class a plain function with the same signature, so that the table can be
// constexpr. The caller takes over the new panel.
template <class Panel>
Tool* make(StylingCode place) {
    return new Panel(place);
}
} // namespace

std::span<const ToolFactory> filmTools() {
    using enum StylingCode;
    // Static, because the returned span only points to it.
    static constexpr ToolFactory tools[] = {
        {Top, make<SourceTool>},           {Middle, make<FilmProfileTool>},
        {Middle, make<FilmDeveloperTool>}, {Middle, make<FilmCompressionTool>},
        {Middle, make<ExpandTool>},        {Middle, make<PrintTool>},
        {Middle, make<ColorHeadTool>},     {Middle, make<FilmGrainTool>},
        {Middle, make<HalationTool>},      {Middle, make<BloomTool>},
        {Middle, make<FilmDamageTool>},    {Middle, make<OverscanTool>},
        {Middle, make<VignetteTool>},      {Bottom, make<OutputTool>},
    };
    return tools;
}
