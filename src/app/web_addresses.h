#pragma once

#include <QUrl>

/// A place on the maker's web site. Its address is a persistent setting; the program itself has none.
struct WebAddress {
    const char *setting;
    const char *content; // as the user is told when the setting is missing

    QUrl Url() const;
    /// Tells which setting is missing, and in which file.
    void TellMissing(const QString &title) const;
    /// Shows the page in the desktop's browser, or tells the address where there is none.
    void Open() const;
};

inline constexpr WebAddress homePage{"Web/HomePage", "the home page"};
inline constexpr WebAddress gettingStartedPage{"Web/GettingStarted", "the page \"Getting Started\""};
inline constexpr WebAddress knowledgeBasePage{"Web/KnowledgeBase", "the knowledge base"};
inline constexpr WebAddress downloadPage{"Web/Download", "the download page"};

/// Without an address nobody looks for newer releases.
inline constexpr WebAddress versionFile{"Web/VersionFile", "the list of published versions"};
