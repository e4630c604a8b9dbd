/** Draws pictures of dishes as SVG, so that the demo needs neither photos nor another server. */

type DrawingParts = {
  /** The background colour. */
  backdrop: string;
  /** The colour of the food or drink, if `FILLINGS` has none for its name. */
  filling: string;
  /**
   * Returns SVG elements without the `<svg>` tag around them, for a canvas of 240 by 240. Later
   * elements cover earlier ones, so their order matters.
   */
  draw(filling: string): string;
};

/**
 * The names come from the keys of `DRAWINGS`, so a new drawing there can be used in menus at once,
 * and a misspelt name in a menu is a type error.
 */
export type DrawingName = keyof typeof DRAWINGS;

/** Colours for words in a dish's name, in Indonesian and English. The first match counts. */
const FILLINGS: readonly (readonly [RegExp, string])[] = [
  [/matcha|pandan|green|klepon|cendol|avocado|alpukat|kacang hijau|mint/i, "#9DB45C"],
  [/almond|karamel|gula aren|palm sugar|madu|tea|teh|ginger|jahe|kombucha/i, "#D08A3E"],
  [/cokelat|choco|mocha|brownie|lamington|rawon|rendang|beef|pain au/i, "#6B3F2A"],
  [/mangga|mango|jeruk|orange|lemon|turmeric|kuning|pumpkin|wortel|carrot|laksa/i, "#F0A83A"],
  [/semangka|watermelon|berr|jambu|beetroot|acai|gembira|wedang uwuh/i, "#D9566B"],
  [/long black|americano|tubruk|espresso|v60|filter|brew/i, "#4A2C1D"],
  [/latte|cappuccino|flat white|piccolo|magic|macchiato|kopi/i, "#B5814F"],
  [/kelapa|coconut|sirsak|susu|milk|leci|air |water|babyccino|tonic|putih|steamed/i, "#F3E6D0"],
];

/**
 * `width` is the radius, so the shadow is twice as wide: 42 gives one from x = 78 to x = 162.
 */
const shadow = (width: number) =>
  `<ellipse cx="120" cy="190" rx="${width}" ry="9" fill="#000" opacity=".1"/>`;

/**
 * Two wisps between y = 44 and y = 72, placed to end just above the rim of the cup. Another
 * drawing has to shift them.
 */
const steam = `<g fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity=".8"><path d="M98 72c-9-10 9-16 0-28"/><path d="M122 72c-9-10 9-16 0-28"/></g>`;

/**
 * The rim is at y = 118, from x = 50 to x = 190. The shadow is included. Food must be drawn after
 * the bowl, or the bowl covers its lower part.
 */
const bowl = (colour: string) =>
  `${shadow(62)}<path d="M50 118h140c0 42-28 68-48 70H98c-20-2-48-28-48-70z" fill="${colour}"/><path d="M62 142c6 22 20 36 36 40" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".35"/>`;

/**
 * Includes its shadow too. Drawings put it first, so that the food lies on it.
 */
const plate = `${shadow(78)}<ellipse cx="120" cy="168" rx="88" ry="20" fill="#fff"/><ellipse cx="120" cy="165" rx="66" ry="12" fill="#EFE9E1"/>`;

/**
 * `satisfies` checks the entries but keeps their exact keys. With a type annotation of
 * `Record<string, DrawingParts>`, `DrawingName` would accept any string.
 */
const DRAWINGS = {
  cup: {
    backdrop: "#F2DFC8",
    filling: "#7B4B2E",
    // The handle comes before the cup, which hides its inner ends. The filling is only the surface
    // of the drink, with a half-transparent gleam on top.
    draw: (filling) =>
      `${steam}<ellipse cx="112" cy="188" rx="74" ry="11" fill="#E0C6A6"/><ellipse cx="112" cy="184" rx="74" ry="11" fill="#fff"/><path d="M158 112c34-8 38 42-6 42" fill="none" stroke="#fff" stroke-width="11"/><path d="M58 94h108c0 52-14 86-40 88H98c-26-2-40-36-40-88z" fill="#fff"/><ellipse cx="112" cy="95" rx="54" ry="13" fill="#EDE3D6"/><ellipse cx="112" cy="97" rx="46" ry="9" fill="${filling}"/><path d="M96 97c8-6 24-6 32 0-8 5-24 5-32 0z" fill="#fff" opacity=".45"/>`,
  },
  iced: {
    backdrop: "#DCE8E4",
    filling: "#A06B3F",
    // The straw comes first. It shows through the pale glass above the drink, but from y = 84 down
    // the filling hides it. The light layer at the bottom lets the filling shine through, so it
    // suits any colour.
    draw: (filling) =>
      `${shadow(42)}<path d="M140 30l-14 84" stroke="#E2725B" stroke-width="8" stroke-linecap="round"/><path d="M78 62h84l-10 118a10 10 0 0 1-10 8H98a10 10 0 0 1-10-8z" fill="#fff" opacity=".65"/><path d="M82 84h76l-8 92a7 7 0 0 1-7 6H97a7 7 0 0 1-7-6z" fill="${filling}"/><path d="M90 150h60l-2 26a7 7 0 0 1-7 6H97a7 7 0 0 1-7-6z" fill="#FFF6E6" opacity=".55"/><g fill="#fff" opacity=".6"><rect x="92" y="90" width="22" height="22" rx="5" transform="rotate(-12 103 101)"/><rect x="122" y="96" width="22" height="22" rx="5" transform="rotate(14 133 107)"/></g>`,
  },
  juice: {
    backdrop: "#FBE6C8",
    filling: "#E98A3A",
    // The fruit slice sits on the rim and keeps its colours, whatever the filling is.
    draw: (filling) =>
      `${shadow(40)}<path d="M128 34l-6 70" stroke="#5F9E7F" stroke-width="8" stroke-linecap="round"/><path d="M74 76h92c0 46-16 70-38 72v30h18a7 7 0 0 1 0 12H94a7 7 0 0 1 0-12h18v-30c-22-2-38-26-38-72z" fill="#fff" opacity=".75"/><path d="M80 88h80c-2 34-16 52-40 52s-38-18-40-52z" fill="${filling}"/><circle cx="164" cy="74" r="24" fill="#F7B733"/><circle cx="164" cy="74" r="18" fill="#FDE3A2"/><path d="M164 56v36M146 74h36M151 61l26 26M177 61l-26 26" stroke="#F7B733" stroke-width="3"/>`,
  },
  bottle: {
    backdrop: "#DDE5EE",
    filling: "#8A5A38",
    // The label is drawn over the drink, so the filling shows only above and below it.
    draw: (filling) =>
      `${shadow(36)}<rect x="104" y="34" width="32" height="18" rx="5" fill="#3F4E5A"/><path d="M106 52h28v20c0 12 18 16 18 34v72a12 12 0 0 1-12 12h-40a12 12 0 0 1-12-12v-72c0-18 18-22 18-34z" fill="#fff" opacity=".7"/><path d="M94 106c2-12 12-18 16-26h20c4 8 14 14 16 26v70a8 8 0 0 1-8 8h-36a8 8 0 0 1-8-8z" fill="${filling}"/><rect x="90" y="116" width="60" height="40" fill="#FFF9F0"/><path d="M104 130h32M110 142h20" stroke="#B9A58C" stroke-width="5" stroke-linecap="round"/>`,
  },
  rice: {
    backdrop: "#F6DDD0",
    filling: "#E3B15F",
    // The filling colours the mound. The pale grains on it are half transparent and take on some
    // of its colour.
    draw: (filling) =>
      `${plate}<path d="M62 162c0-40 26-64 56-64s54 24 54 64z" fill="${filling}"/><g fill="#fff" opacity=".5"><circle cx="96" cy="126" r="4"/><circle cx="118" cy="114" r="4"/><circle cx="134" cy="134" r="4"/><circle cx="106" cy="148" r="4"/></g><path d="M126 108c18-14 48-2 42 16s-46 12-42-16z" fill="#fff"/><circle cx="149" cy="119" r="9" fill="#F6B23C"/><path d="M52 160c-2-14 8-22 20-22-2 12-6 20-20 22zM66 162c2-14 14-18 24-14-2 10-10 16-24 14z" fill="#6E9B57"/><circle cx="182" cy="156" r="9" fill="#D5533E"/>`,
  },
  noodles: {
    backdrop: "#F3E3C3",
    filling: "#E9B95B",
    // The noodles end at y = 118, exactly on the bowl's rim. The chopsticks come last, because
    // they lie over everything.
    draw: (filling) =>
      `${bowl("#C2513D")}<path d="M58 118c2-26 30-40 62-40s60 14 62 40z" fill="${filling}"/><g fill="none" stroke="#fff" stroke-width="4" opacity=".55"><path d="M74 114c4-20 22-28 34-26M92 114c4-14 20-22 34-16M118 114c2-12 18-18 32-12"/></g><circle cx="152" cy="100" r="13" fill="#fff"/><circle cx="152" cy="100" r="6" fill="#F6B23C"/><path d="M80 96c10-8 20-4 22 4-10 4-18 4-22-4z" fill="#6E9B57"/><path d="M134 92l50-58M146 96l54-52" stroke="#7A4A30" stroke-width="6" stroke-linecap="round"/>`,
  },
  bowl: {
    backdrop: "#DFE7D3",
    filling: "#DDA552",
    // `bowl` in the template is the function above, not this entry: an object's key makes no
    // variable. The steam is shifted by 8 and 20, because this bowl's centre is further right than
    // the cup's and its rim is lower.
    draw: (filling) =>
      `${bowl("#47707A")}<ellipse cx="120" cy="118" rx="70" ry="18" fill="#fff"/><ellipse cx="120" cy="118" rx="61" ry="13" fill="${filling}"/><path d="M84 116c10-10 24-8 28 0-8 8-22 8-28 0z" fill="#6E9B57"/><circle cx="134" cy="114" r="8" fill="#fff"/><circle cx="134" cy="114" r="4" fill="#F6B23C"/><circle cx="154" cy="121" r="6" fill="#D5533E"/><g transform="translate(8 20)">${steam}</g>`,
  },
  egg: {
    backdrop: "#FBEBC4",
    filling: "#F6B23C",
    // Here the filling is the colour of the two yolks. The pan and the egg white are fixed.
    draw: (filling) =>
      `${shadow(80)}<circle cx="120" cy="122" r="78" fill="#55606B"/><circle cx="120" cy="122" r="68" fill="#3F4952"/><path d="M76 118c-8-34 34-52 58-38 30-6 48 24 34 46 8 30-30 44-50 32-30 8-50-14-42-40z" fill="#fff"/><circle cx="112" cy="120" r="20" fill="${filling}"/><circle cx="146" cy="112" r="15" fill="${filling}"/><path d="M102 112c4-6 10-7 14-5" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".7"/>`,
  },
  toast: {
    backdrop: "#F5E1D6",
    filling: "#E8B45C",
    // The filling is the topping. The crust and the bread keep their colours.
    draw: (filling) =>
      `${plate}<path d="M66 92c-14-30 24-40 54-38 30-2 68 8 54 38l-6 62a8 8 0 0 1-8 7H80a8 8 0 0 1-8-7z" fill="#B5743C"/><path d="M78 92c-8-20 18-28 42-26 24-2 50 6 42 26l-5 52a6 6 0 0 1-6 5H89a6 6 0 0 1-6-5z" fill="#F5D9A6"/><path d="M92 100c4-16 50-18 58-2 8 18-4 36-16 34-8-2-10 8-20 6-16-2-28-18-22-38z" fill="${filling}"/><path d="M104 104c6-6 16-7 22-6" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".6"/>`,
  },
  pastry: {
    backdrop: "#E9E0EC",
    filling: "#D9963F",
    // The filling colours the whole pastry. The brown folds are half transparent, so they look
    // like darker parts of it.
    draw: (filling) =>
      `${plate}<path d="M44 150c-8-44 30-82 76-82s84 38 76 82c-2 12-22 10-28-2-6-18-24-26-48-26s-42 8-48 26c-6 12-26 14-28 2z" fill="${filling}"/><g fill="none" stroke="#8F5524" stroke-width="5" stroke-linecap="round" opacity=".55"><path d="M76 84c0 16 4 30 12 42M104 70c-2 18 0 34 4 50M136 70c2 18 0 34-4 50M164 84c0 16-4 30-12 42"/></g><path d="M60 112c6-14 12-20 20-26" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity=".4"/>`,
  },
  cake: {
    backdrop: "#F6DCE1",
    filling: "#E9BE77",
    // The cream stripe from y = 130 to y = 140 covers the middle of the filling, which makes two
    // layers of cake out of one shape.
    draw: (filling) =>
      `${plate}<path d="M54 112l104-38c18 4 28 20 28 38z" fill="#FFF6EC"/><path d="M54 112h132v50H54z" fill="${filling}"/><path d="M54 130h132v10H54z" fill="#FFF6EC"/><path d="M54 112h132v9c-8 10-14 10-20 0-8 12-16 10-22 0-8 12-16 10-22 0-8 12-16 10-22 0-8 12-16 10-22 0-8 10-18 8-24 0z" fill="#FFF6EC"/><circle cx="150" cy="76" r="13" fill="#C93F4B"/><path d="M150 64c2-12 8-16 16-18" fill="none" stroke="#5F7F4B" stroke-width="4" stroke-linecap="round"/>`,
  },
  fried: {
    backdrop: "#F8E3B8",
    filling: "#DE9B3C",
    // The box comes after the four sticks and hides their lower ends. Each stick turns around its
    // own centre, for example 82, 104 for the first: 72 + 20 / 2 and 62 + 84 / 2.
    draw: (filling) =>
      `${shadow(56)}<g fill="${filling}" stroke="#B87426" stroke-width="3"><rect x="72" y="62" width="20" height="84" rx="7" transform="rotate(-12 82 104)"/><rect x="96" y="46" width="20" height="92" rx="7" transform="rotate(-4 106 92)"/><rect x="120" y="52" width="20" height="92" rx="7" transform="rotate(5 130 98)"/><rect x="146" y="64" width="20" height="84" rx="7" transform="rotate(13 156 106)"/></g><path d="M60 112c38 14 82 14 120 0l-14 72a8 8 0 0 1-8 6H82a8 8 0 0 1-8-6z" fill="#D5533E"/><path d="M86 124l6 58M120 128v56M154 124l-6 58" stroke="#fff" stroke-width="7" opacity=".35"/>`,
  },
  bites: {
    backdrop: "#F3E1C4",
    filling: "#D6933F",
    // The six balls inherit the filling from their group. Their outline is a faint black instead
    // of a fixed brown, so it fits every filling.
    draw: (filling) =>
      `${plate}<path d="M40 160c-4-18 10-30 28-30 0 16-10 28-28 30zM200 160c4-18-10-30-28-30 0 16 10 28 28 30z" fill="#6E9B57"/><g fill="${filling}" stroke="#000" stroke-opacity=".12" stroke-width="3"><circle cx="120" cy="94" r="24"/><circle cx="96" cy="118" r="25"/><circle cx="145" cy="118" r="25"/><circle cx="74" cy="144" r="24"/><circle cx="120" cy="146" r="26"/><circle cx="166" cy="144" r="24"/></g><g fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".5"><path d="M108 88c2-6 7-9 12-9M82 112c2-6 7-9 12-9M131 112c2-6 7-9 12-9M61 138c2-6 7-9 12-9M106 139c2-6 7-9 12-9M153 138c2-6 7-9 12-9"/></g>`,
  },
  burger: {
    backdrop: "#DDE9DF",
    filling: "#7A4630",
    // The filling is only the patty. The layers go from the top bun down, except that the cheese
    // comes after the patty to hang over it.
    draw: (filling) =>
      `${plate}<path d="M58 106c0-34 28-52 62-52s62 18 62 52z" fill="#DC9A4A"/><g fill="#FFF0D2"><ellipse cx="96" cy="76" rx="5" ry="3"/><ellipse cx="120" cy="68" rx="5" ry="3"/><ellipse cx="144" cy="78" rx="5" ry="3"/><ellipse cx="118" cy="88" rx="5" ry="3"/></g><path d="M52 106h136c0 14-12 14-17 6-6 10-16 10-22 0-6 10-16 10-22 0-6 10-16 10-22 0-6 10-16 10-22 0-6 8-31 8-31-6z" fill="#7DA657"/><rect x="56" y="120" width="128" height="18" rx="9" fill="${filling}"/><path d="M60 136h120l-26 12z" fill="#F6C244"/><path d="M60 142h120c0 16-8 22-18 22H78c-10 0-18-6-18-22z" fill="#DC9A4A"/>`,
  },
  beans: {
    backdrop: "#E7DCCB",
    filling: "#7B4B2E",
    // The filling colours the two beans on the label, so the label has to come before them.
    draw: (filling) =>
      `${shadow(50)}<path d="M76 58h88l8 124a8 8 0 0 1-8 8H76a8 8 0 0 1-8-8z" fill="#C79A63"/><path d="M76 58l6-22h76l6 22z" fill="#A87B48"/><rect x="84" y="92" width="72" height="62" rx="6" fill="#FFF8EC"/><g fill="${filling}"><ellipse cx="108" cy="122" rx="12" ry="18" transform="rotate(24 108 122)"/><ellipse cx="134" cy="126" rx="12" ry="18" transform="rotate(-20 134 126)"/></g><path d="M102 136c10-8 2-18 12-28M128 112c10 8 0 18 12 28" fill="none" stroke="#FFF8EC" stroke-width="3"/>`,
  },
} satisfies Record<string, DrawingParts>;

/**
 * Puts a dish's drawing on its backdrop. The name only helps to choose a colour and is never
 * written into the SVG, so it needs no escaping.
 */
export function drawMenuPicture({ name, drawing }: { name: string; drawing: DrawingName }): string {
  const { backdrop, filling, draw }: DrawingParts = DRAWINGS[drawing];
  // Words also match inside longer ones, and the order of `FILLINGS` decides between several
  // matches. "Es Kopi Susu" gets "#B5814F" for "kopi", because that row comes before the one with
  // "susu". "Cold Brew Jeruk" gets the orange of "jeruk", not the dark brown of "brew". Without a
  // match, the drawing's own filling is used.
  const fillingForName = FILLINGS.find(([words]) => words.test(name))?.[1];
  // `xmlns` is required, because browsers don't show an SVG file as an image without it. The pale
  // disc lies between backdrop and dish. Keep the drawings free of line breaks: the test of the
  // pictures matches the whole SVG as a single line.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 240"><rect width="240" height="240" fill="${backdrop}"/><circle cx="120" cy="118" r="96" fill="#fff" opacity=".28"/>${draw(fillingForName ?? filling)}</svg>`;
}
