"use strict";

tbPage.make("trade", ({root, act, pick, list, make, text, picture, grouped, number}) => {
  const coins = pick(".coins");
  let gold = 0, agreed = false;

  // What is typed counts when it is left, by Enter and before any deed. True: it was another amount.
  function count() {
    const typed = number(coins.value);
    if (typed === gold) return false;
    act("gold:" + (isNaN(typed) ? coins.value : typed));
    if (isNaN(typed)) coins.value = grouped(gold);
    return true;
  }
  coins.addEventListener("focus", () => {
    coins.value = gold || "";
    coins.select();
  });
  coins.addEventListener("blur", count);
  coins.addEventListener("keydown", (event) => { if (event.key === "Enter") coins.blur(); });
  // The sum goes before; who typed more than he has is shown that first.
  pick(".agree").addEventListener("click", () => {
    const deed = agreed ? "unconfirm" : "confirm";
    count();
    act(deed);
  });
  pick(".give").addEventListener("click", () => {
    count();
    act("gift:send");
  });

  // A press counts one; held down it goes on.
  function held(button, deed) {
    let timer = 0;
    const stop = () => clearTimeout(timer);
    const again = (wait) => { timer = setTimeout(() => { act(deed); again(Math.max(40, wait * 0.85)); }, wait); };
    button.addEventListener("pointerdown", () => { stop(); again(450); });
    for (const end of ["pointerup", "pointerleave", "pointercancel"]) button.addEventListener(end, stop);
    button.addEventListener("click", () => act(deed));
    return button;
  }
  const offered = ({id, rm}) => make("div.thing", {}, make("img"), make("span.grow.cut"),
    ...(rm ? [held(make("button.btn", {name: "Less_" + id}, "−"), "offer:less:" + id)] : []));
  function show(element, {name, qty, icon}) {
    text(element.children[1], `${name} ×${grouped(qty)}`);
    picture(element.firstChild, icon);
  }

  return {
    keys: "t",
    fill({mode, copy, mine, theirs, inv, my_gold, you_ok, can_confirm}) {
      pick(".window").dataset.mode = mode;
      for (const part of root.querySelectorAll("[data-for]")) part.hidden = !part.dataset.for.split(" ").includes(mode);
      text(pick("h1"), {pick: copy.with, invite: copy.title, trade: copy.barter, gift: copy.gift_to}[mode]);
      text(pick(".coins-label"), mode === "gift" ? copy.gold : copy.your_gold);
      list(pick(".mine"), mine, offered, show);
      list(pick(".theirs"), theirs, offered, show);
      for (const side of [pick(".mine"), pick(".theirs")]) side.nextElementSibling.hidden = side.children.length > 0;
      list(pick(".bag"), inv.filter((row) => row.left > 0),
        ({id}) => held(make("button.btn.thing", {name: id}, make("img"), make("span.grow.cut")), "offer:add:" + id),
        (element, row) => {
          text(element.children[1], row.add);
          picture(element.firstChild, row.icon);
        });
      gold = my_gold;
      agreed = you_ok;
      if (document.activeElement !== coins) coins.value = grouped(my_gold);
      pick(".agree").disabled = !can_confirm;
    },
  };
});
