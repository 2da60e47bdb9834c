/*
 * Collects one Job for each picture, draws them all in parallel to PNG files, and then writes an
 * assembly file that embeds these files with a table of them. The name of a job is its file name,
 * its entry in the table and the seed for its drawing, so renaming a picture with random parts
 * also changes how it looks. The order of the jobs sets the order of the table.
 */
#include "Pictures.h"

#include <atomic>
#include <fstream>
#include <functional>
#include <opencv2/core/utility.hpp>
#include <opencv2/imgcodecs.hpp>

// Draws the film pictures into a folder, and writes film_art.S beside them, which makes them part of a
// program.

using namespace orvitone;
using art::pictureName;

namespace {

// draw gets the name when it runs, so that the seed and the file name can't differ.
struct Job {
    std::string name;
    std::function<cv::Mat(const std::string& name)> draw;
};

std::vector<Job> gateJobs() {
    std::vector<Job> jobs;
    for (const art::Gate& gate : art::gates) {
        // The lambdas outlive the loop: `gate` refers to the element in art::gates, while `shape`
        // has to be copied.
        for (int shape = 0; shape < int(std::size(art::shapes)); ++shape)
            for (int i = 0; i < art::shapes[shape].variants; ++i)
                jobs.push_back({pictureName("gate", gate.id, art::shapes[shape].picture, i),
                                [&gate, shape](const auto& name) { return drawGate(gate, shape, name); }});
        // The bool is also the index into perforationKinds: 0 for negative, 1 for positive.
        for (const bool positive : {false, true})
            for (int i = 0; i < art::perforationVariants; ++i)
                jobs.push_back(
                    {pictureName("perf", gate.id, art::perforationKinds[positive], i),
                     [&gate, positive](const auto& name) { return drawPerforations(gate, positive, name); }});
    }
    return jobs;
}

// Any id other than dust and scratches draws hair. Scratches take no index; their variants differ
// only through the name that seeds them.
cv::Mat drawDamage(std::string_view id, int group, int index, const std::string& name) {
    if (id == "dust")
        return drawDust(group, index, name);
    if (id == "scratches")
        return drawScratches(group, name);
    return drawHair(group, index, name);
}

std::vector<Job> damageJobs() {
    std::vector<Job> jobs;
    for (const auto& [id, pictures] : art::damages)
        for (int group = 0; group < int(pictures.size()); ++group)
            for (int i = 0; i < pictures[group]; ++i)
                jobs.push_back({pictureName(id, group, i), [id, group, i](const std::string& name) {
                                    return drawDamage(id, group, i, name);
                                }});
    return jobs;
}

std::vector<Job> legendJobs() {
    std::vector<Job> jobs;
    for (const bool large : {false, true}) {
        // The large type goes with the small 1k view.
        const auto size = large ? "1k" : "4k";
        jobs.push_back({pictureName("falsecolor", "gradient", size),
                        [large](const auto&) { return drawLegendGradient(large); }});
        jobs.push_back({pictureName("falsecolor", "scale", size),
                        [large](const auto&) { return drawLegendScale(large); }});
    }
    return jobs;
}

bool drawAll(const std::vector<Job>& jobs, const std::string& folder) {
    const std::vector<int> compression = {cv::IMWRITE_PNG_COMPRESSION, 6, cv::IMWRITE_PNG_STRATEGY,
                                          cv::IMWRITE_PNG_STRATEGY_FILTERED};
    // Shared by all threads, hence atomic. A failed picture sets it to false and the others are
    // still drawn.
    std::atomic<bool> written = true;
    const auto draw = [&](const cv::Range& range) {
        for (int i = range.start; i < range.end; ++i)
            if (!cv::imwrite(folder + "/" + jobs[i].name + ".png", jobs[i].draw(jobs[i].name), compression))
                written = false;
    };
    // As many stripes as jobs lets the threads share out single pictures, so that a slow one
    // doesn't hold up a whole block. The order doesn't matter, because each job brings its own
    // seed.
    cv::parallel_for_({0, int(jobs.size())}, draw, double(jobs.size()));
    return written;
}

/// The table that FilmArt.cpp reads: name, first byte and size of every picture.
bool writeAssembly(const std::vector<Job>& jobs, const std::string& folder) {
    std::ofstream file(folder + "/film_art.S");
    file << ".section .rodata\n";
    // The PNG files are named without the folder, so the assembler must run in it or have it as an
    // include path.
    for (std::size_t i = 0; i < jobs.size(); ++i)
        file << "name" << i << ": .asciz \"" << jobs[i].name << "\"\n"
             << "data" << i << ": .incbin \"" << jobs[i].name << ".png\"\n"
             << "end" << i << ":\n";
    // The table holds addresses, which the loader may have to fill in before the section becomes
    // read-only; hence not .rodata. Each picture takes three 8-byte values.
    file << ".section .data.rel.ro,\"aw\"\n.balign 8\n.global filmArt, filmArtEnd\nfilmArt:\n";
    for (std::size_t i = 0; i < jobs.size(); ++i)
        file << ".quad name" << i << ", data" << i << ", end" << i << " - data" << i << "\n";
    // The empty note tells the linker that this object needs no executable stack.
    file << "filmArtEnd:\n.section .note.GNU-stack,\"\",@progbits\n";
    // Closing first flushes the buffer, so that the result also covers a failure in the last
    // write, such as a full disk.
    file.close();
    return bool(file);
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 2)
        return 2;
    std::vector<Job> jobs;
    for (auto& group : {gateJobs(), damageJobs(), legendJobs()})
        jobs.insert(jobs.end(), group.begin(), group.end());
    // The table is written only when all pictures are there. Returns 1 if either step fails and 2
    // for a wrong number of arguments.
    return drawAll(jobs, argv[1]) && writeAssembly(jobs, argv[1]) ? 0 : 1;
}
