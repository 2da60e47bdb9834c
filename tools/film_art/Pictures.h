#pragma once

#include "states/FilmArt.h"

#include <opencv2/core.hpp>
#include <string>

// The film pictures. `name` seeds what is random in a picture.

/// The frame of a film around the picture; `shape` is an index of orvitone::art::shapes.
cv::Mat drawGate(const orvitone::art::Gate& gate, int shape, const std::string& name);

/// The strip of perforations at the left of a gate.
cv::Mat drawPerforations(const orvitone::art::Gate& gate, bool positive, const std::string& name);

/// Damage is grey, bright on black.
cv::Mat drawDust(int group, int index, const std::string& name);
cv::Mat drawScratches(int group, const std::string& name);
cv::Mat drawHair(int group, int index, const std::string& name);

/// The legend of the false-colour view: a strip of greys, which the view colours, and the scale over it.
cv::Mat drawLegendGradient(bool large);
cv::Mat drawLegendScale(bool large);
