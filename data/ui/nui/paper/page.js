"use strict";

tbPage.make("paper", ({pick, list, make, text}) => {
  const create = () => make("article.story", {}, make("p.kicker"), make("h3"), make("p.muted"));
  function fill(element, story) {
    const [kicker, title, body] = element.children;
    text(kicker, story.kicker);
    text(title, story.title);
    text(body, story.body);
    kicker.hidden = !story.kicker;
    body.hidden = !story.body;
  }
  const stories = (where, rows) => list(pick(where), rows.map((row, id) => ({...row, id})), create, fill);

  return {
    fill({featured, headlines, world}) {
      stories(".featured", featured.title ? [featured] : []);
      stories(".headlines", headlines);
      stories(".world", world);
    },
  };
});
