#pragma once

class VantelClient;

/// Gives the client the administration panel, and the window that shows the progress of a copy.
void FillInAdminWindows(VantelClient &client);
