#pragma once

#include <QUrl>

/// A place on the maker's web site. The persistent setting of its name, when there is one, replaces the
/// address.
struct WebAddress {
    const char *setting;
    const char *preset;

    QUrl Url() const;
    /// Shows the page in the desktop's browser, or tells the address where there is none.
    void Open() const;
};

inline constexpr WebAddress homePage{"Web/HomePage", "https://www.zembrel.example/"};
inline constexpr WebAddress gettingStartedPage{"Web/GettingStarted",
                                               "https://www.zembrel.example/support/getting-started"};
inline constexpr WebAddress knowledgeBasePage{"Web/KnowledgeBase",
                                              "https://www.zembrel.example/support/knowledge-base"};
inline constexpr WebAddress downloadPage{"Web/Download", "https://www.zembrel.example/download"};

/// The list of published releases. Without an address nobody looks for newer ones.
inline constexpr WebAddress versionFile{"Web/VersionFile", ""};
