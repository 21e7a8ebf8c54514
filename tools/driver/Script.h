// A script is the driver's steps as text, one step a line. A line or its rest after " #" is a comment.
#pragma once
#include <string>

namespace game::driver {

class Driver;

std::string RunStep(Driver& driver, const std::string& line);  // Returns what the step prints. Throws if it fails.
std::string DescribeSteps();

}  // namespace game::driver
