// CharacterCreator: the page on which a player chooses a look and sees it turn. Covers the whole lobby while the flow is
// at that step, and costs nothing otherwise.
#pragma once

#include "game/lobby/lobby_flow.h"
#include "game/ui_kit/widgets.h"

class PlayerVisual;
class PreviewStage;

class CharacterCreator : public Control {
public:
    // The flow outlives it. Upright: on a small screen held so.
    CharacterCreator(LobbyFlow& flow, bool upright);

private:
    void ready() override;
    void build_preview(Node& row);
    void build_options(Node& row);
    void build_footer(Node& rows);
    void add_choices(Node& rows, const char* title, Id Appearance::*field, const char* text_prefix);
    Button* add_choice(Node& row, const std::string& text, Callback<void()> pressed);
    void refresh();
    void show_figure();
    void fit_preview();

    struct Choice {
        Button* button;
        Id Appearance::*field;
        Id value;
    };

    LobbyFlow& _flow;
    Label* _subtitle;
    PreviewStage* _stage;
    PlayerVisual* _figure = nullptr;
    Button *_male, *_female, *_terms, *_terms_page, *_back, *_confirm;
    std::vector<Choice> _choices;
    std::vector<Control*> _faces;
};
