"use strict";

tbPage.make("storage", ({act, pick, list, make, text, picture, attribute, number}) => {
  const search = pick("input[type=search]");
  const plain = (words) => words.normalize("NFD").replace(/[\u0300-\u036f]/g, "").toLowerCase();

  function sift() {
    const wanted = plain(search.value.trim());
    for (const row of pick(".goods").children) row.hidden = !plain(row.querySelector(".name").textContent).includes(wanted);
  }
  search.addEventListener("input", sift);

  function create({id}) {
    const field = make("input", {name: "Qty_" + id});
    field.type = "text";
    field.inputMode = "numeric";
    field.value = "1";
    const take = make("button.btn.main", {name: "Take_" + id});
    const row = make("div.box", {}, make("img"), make("div.grow", {}, make("div.name.cut"), make("div.small.meta")), field, take,
      make("button.btn", {name: "Half_" + id}), make("button.btn", {name: "All_" + id, act: "all:" + id}));
    const some = () => {
      const typed = number(field.value);
      act(`take:${id}:${isNaN(typed) ? field.value : Math.min(row.stored, Math.max(1, typed))}`);
    };
    take.addEventListener("click", some);
    field.addEventListener("keydown", (event) => { if (event.key === "Enter") some(); });
    field.addEventListener("focus", () => field.select());
    return row;
  }

  return {
    fill({items, pct, cold_on, kind, copy}) {
      pick(".bar i").style.width = pct * 100 + "%";
      pick(".cold").classList.toggle("on", cold_on);
      pick(".cold").hidden = kind === "silo";
      pick(".nothing").hidden = items.length > 0;
      search.hidden = items.length < 8 && !search.value;
      list(pick(".goods"), items, create, (element, row) => {
        const [icon, words, , take, half, all] = element.children;
        element.stored = row.qty;
        picture(icon, row.icon);
        text(words.firstChild, row.name);
        text(words.lastChild, row.meta);
        words.lastChild.classList.toggle("fresh", row.perish);
        words.lastChild.classList.toggle("muted", !row.perish);
        text(take, copy.take);
        text(half, copy.half);
        text(all, copy.all);
        half.hidden = row.qty < 2;
        attribute(half, "data-act", `take:${row.id}:${Math.floor(row.qty / 2)}`);
      });
      sift();
    },
  };
});
