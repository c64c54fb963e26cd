// Yes or no, over any window. Only the confirming button runs `on_ok`; the ground, X and "no" just close.
//
//   show_confirm(body(), {.title = "ui.inv.discard_title", .text = Text("ui.inv.discard_confirm", "", {name, qty}),
//                         .ok = "ui.inv.discard_ok", .cancel = "ui.inv.discard_cancel", .item = item}, [this] { discard(); });
#pragma once

#include "base/function.h"
#include "base/id.h"
#include "base/text.h"
#include "engine/gui/control.h"

struct ConfirmTexts {
    Text title, text, ok, cancel;
    Id item;                               // shown beside the text
    std::string rarity;
};

// Gives the dialog's root, added to the parent and as large as it. It frees itself.
Control* show_confirm(Control& parent, ConfirmTexts texts, Callback<void()> on_ok);
