// Yes or no, over any window. Only the confirming button runs `on_ok`; the ground, the close key, the
// close button and "no" just close.
//
//   show_confirm(*this, {.title = "ui.inv.discard_title", .text = Text("ui.inv.discard_confirm", {name, qty}),
//                         .ok = "ui.inv.discard_ok", .cancel = "ui.inv.discard_cancel", .item = item}, [this] { discard(); });
#pragma once

#include "base/function.h"
#include "base/id.h"
#include "base/text.h"

class Node;

struct ConfirmTexts {
    Text title, text, ok, cancel;
    Id item;  // shown beside the text
    std::string rarity;
};

// Covers the whole layer that `window` is or lies on, and ends when that closes. Gives the dialog, which frees itself.
Node* show_confirm(Node& window, ConfirmTexts texts, Callback<void()> on_ok);
