#pragma once

class QThread;

/// Whether the GUI thread, which asks this, is in the middle of something that the other thread had it do and
/// waits for (RunInGuiThread): a box may be asking the user. A wait for that thread would never end.
bool GuiThreadWorksFor(const QThread *thread);
