// Whoever drives the frames hears at once how many a second are wanted. Natively the loop looks for itself.
#pragma once

void frame_pace_changed(int hz);
