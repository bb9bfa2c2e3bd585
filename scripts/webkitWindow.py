#!/usr/bin/python3
"""A window of WebKitGTK that can be driven, with a folder to keep files in and the features of Safari 18."""

import sys

import gi

gi.require_version("Gtk", "3.0")
gi.require_version("WebKit2", "4.1")
from gi.repository import Gtk, WebKit2

FEATURES = {
    "StorageAPI": True,
    "StorageAPIEstimate": True,
    "FileSystem": True,
    "AccessHandle": True,
    "FileSystemWritableStream": True,
    "CSSAnchorPositioning": False,
    "ScrollDrivenAnimations": False,
}

folder = sys.argv[1]
data = WebKit2.WebsiteDataManager(base_data_directory=folder, base_cache_directory=folder)
context = WebKit2.WebContext(website_data_manager=data)
context.set_automation_allowed(True)

settings = WebKit2.Settings()
known = WebKit2.Settings.get_all_features()
for feature in map(known.get, range(known.get_length())):
    if feature.get_identifier() in FEATURES:
        settings.set_feature_enabled(feature, FEATURES[feature.get_identifier()])

view = WebKit2.WebView(web_context=context, settings=settings, is_controlled_by_automation=True)
context.connect("automation-started", lambda _, session: session.connect("create-web-view", lambda _: view))
Gtk.Window(child=view).show_all()
Gtk.main()
