// Trackers: the listeners of the tracking service. Each knows which reports its outside service is meant to get, and in
// which words.
#pragma once

class Contexts;
class TrackingService;

void AddMetricTracker(TrackingService& tracking, Contexts& contexts);
void AddDebugTracker(TrackingService& tracking, Contexts& contexts);
void AddAnalyticsTracker(TrackingService& tracking, Contexts& contexts);
void AddAttributionTracker(TrackingService& tracking, Contexts& contexts);
void AddSocialTracker(TrackingService& tracking, Contexts& contexts);
void AddGameplayEventTracker(TrackingService& tracking, Contexts& contexts);
