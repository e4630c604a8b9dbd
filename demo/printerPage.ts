/*
 * Draws the printers and their latest documents as a web page. `servePrinterPage` takes both from
 * `Printers` and puts them into the live page frame, which fetches them again every second. Each
 * document is drawn part by part, in a width that is worked out from its own lines. The ids of
 * papers and switches must stay the same between two refreshes, because the frame's script uses
 * them to find new papers and to restore the focus.
 */
import { toQR } from "toqr";
import { type Html, html } from "./html";
import type { ApiRequest, Reply } from "./http";
import type { Merchant } from "./merchant";
import { buildLivePage } from "./pageFrame";
import { type PrintedPart, printedTextsOf } from "./paper";
import type { PrintedDocument, Printers } from "./printers";

/**
 * Answers requests for the page that shows what the tills have printed. Returns undefined for any
 * other request.
 */
export function servePrinterPage(
  { method, path }: ApiRequest,
  { name }: Merchant,
  printers: Printers,
): Reply | undefined {
  // Prints arrive at the same path with POST, so the path alone doesn't decide.
  if (method !== "GET" || path !== "demo/printer") return undefined;
  const { papers } = printers;
  // `slice` makes a copy, so `reverse` leaves the stored order alone. Papers are numbered by their
  // place in the whole list: of 75, the page shows 75 down to 16. So a paper keeps its id when
  // others are added, and only the added ones count as new.
  const shown = papers.slice(-MAX_SHOWN).reverse();
  const list = printers.list().map((printer) => drawPrinter(printer, papers));
  return buildLivePage({
    title: `${name}: what the tills have printed`,
    style: STYLE,
    header: html`
  <h1>${name}</h1>
  <p>What the tills have printed. <a href="/demo">Sales</a></p>`,
    main: html`
  ${list.length ? html`<section aria-label="Printers">${list}</section>` : HOW_TO_BEGIN}
  <div class="counter">${shown.map((paper, index) => drawPaper(paper, papers.length - index))}</div>`,
  });
}

/**
 * An open page fetches all shown papers every second, so this also limits the size of each answer.
 */
const MAX_SHOWN = 60;

const HOW_TO_BEGIN = html`<div class="none">
  <h2>No printer yet</h2>
  <p>Every network address that a till prints to has a printer here.</p>
  <ol>
    <li>Open <b>Printer Connections</b> in the app's settings.
    <li>Add a station for <b>LAN</b>, with any address, such as <b>192.168.1.60</b>.
    <li>Tap <b>Test Print</b>. The paper comes out on this page.
  </ol>
</div>`;

/**
 * The button's id lets the script give the focus back after it has replaced the main part.
 * `data-body` asks for the opposite of the state shown, so a second click before the refresh asks
 * for the same state again and doesn't undo the first.
 */
function drawPrinter(
  { address, isOn }: { address: string; isOn: boolean },
  papers: PrintedDocument[],
): Html {
  // Counts all documents of this address, also those too old to be shown.
  const count = papers.filter((paper) => paper.address === address).length;
  return html`<div class="printer">
    <p><b>${address}</b> ${isOn ? `On, ${count || "nothing"} printed` : "Off: prints fail"}</p>
    <button id="${address}" role="switch" aria-checked="${String(isOn)}" aria-label="${address}" data-post="/demo/printer/switch" data-body="${JSON.stringify({ address, isOn: !isOn })}"></button>
  </div>`;
}

function drawPaper({ address, parts }: PrintedDocument, number: number): Html {
  const columns = columnsOf(parts);
  // Only a cut at the very end counts. A document with more text after its last cut is shown as
  // not cut.
  const isCut = parts.at(-1) === "cut";
  return html`<figure id="paper-${number}" style="--columns: ${columns}">
    <figcaption>${address}${isCut ? "" : ", not cut"}</figcaption>
    <div class="${isCut ? "cut" : "uncut"}"><div class="paper">${parts.map((part) => drawPart(part, columns))}</div></div>
  </figure>`;
}

/**
 * How many characters fit in a line: 48 or 32. The printed data don't contain this number, but most
 * documents have lines of dashes that fill the whole width. Returns 32 for a document without them.
 */
function columnsOf(parts: PrintedPart[]): number {
  // The line must consist of exactly 48 dashes. Dashes next to other text don't count.
  return printedTextsOf(parts).includes("-".repeat(48)) ? 48 : 32;
}

/**
 * Rules out one kind of part after the other, so what remains at the end is a text.
 */
function drawPart(part: PrintedPart, columns: number): Html {
  if (part === "cut") return html`<hr aria-label="Cut">`;
  const look = part.look.join(" ");
  if ("picture" in part) {
    const { dots, width } = part.picture;
    return html`<div class="${look}">${drawDots(dots, width, 1, "Picture")}</div>`;
  }
  if ("qr" in part) {
    // The squares come as one flat list, row by row. A code is as wide as it is high, so the root
    // is its width: 441 squares make 21 in a row.
    const squares = toQR(part.qr, MEDIUM_CORRECTION);
    const code = drawDots(squares, Math.sqrt(squares.length), 6, `QR code: ${part.qr}`);
    return html`<div class="${look}">${code}</div>`;
  }
  // A printer continues a long text in the next line, even within a word.
  const lineLength = part.look.includes("large") ? columns / 2 : columns;
  // With 32 columns, a large text breaks after 16 characters. An empty text has no match, and the
  // single space keeps its line from collapsing to no height.
  const lines = part.text.match(new RegExp(`.{1,${lineLength}}`, "g")) ?? [" "];
  return html`${lines.map((line) => html`<div class="${look}">${line}</div>`)}`;
}

const MEDIUM_CORRECTION = 0;

/**
 * Draws black and white dots as SVG. `width`: how many dots a row has. `size`: the width of each
 * drawn dot, in dots of the printer. A character is 12 printer dots wide.
 */
function drawDots(dots: ArrayLike<unknown>, width: number, size: number, label: string): Html {
  // Each dark dot becomes a square of 1 by 1 in the path. With a width of 8, index 12 is at column
  // 4 of row 1, which gives `M4 1h1v1h-1z`. Light dots add nothing.
  const dark = Array.from(dots, (isDark, index) =>
    isDark ? `M${index % width} ${Math.floor(index / width)}h1v1h-1z` : "",
  );
  // The view box counts dots, and the style sets the printed width in characters. A picture of 384
  // dots gets 32ch, the full width of a narrow paper. A QR code with 21 squares of size 6 gets
  // 10.5ch.
  return html`<svg role="img" aria-label="${label}" viewBox="0 0 ${width} ${dots.length / width}" style="width: ${(width * size) / 12}ch"><path d="${dark.join("")}"/></svg>`;
}

/**
 * One `ch` is one column of the paper. The `+ 6` in the font size stands for the padding of 3ch on
 * both sides, so that the paper fits a narrow window. Large lines have half the columns at twice
 * the font size, and so are as wide as the others. The frame's script sets the class `new`, which
 * starts the animation.
 */
const STYLE = `
  body { max-width: 1320px }
  .none { margin-top: 20px } .none h2 { margin: 0 0 4px } ol { margin: 12px 0 0; padding-left: 22px } li { padding: 3px 0 }
  section { display: grid; grid-template-columns: repeat(auto-fill, minmax(270px, 1fr)); gap: 12px; margin-top: 20px }
  .printer { display: flex; align-items: center; justify-content: space-between; gap: 20px; padding: 12px 16px; border: 1px solid var(--line); border-radius: 12px; background: var(--paper) }
  .printer b { display: block; color: var(--ink); overflow-wrap: anywhere }
  [role=switch] { flex: none; width: 52px; height: 32px; padding: 3px; border: 0; border-radius: 16px; background: var(--soft) }
  [role=switch]::before { content: ""; display: block; width: 26px; height: 26px; border-radius: 13px; background: var(--paper); transition: translate .15s }
  [role=switch][aria-checked=true] { background: var(--accent) } [role=switch][aria-checked=true]::before { translate: 20px }
  .counter { display: flex; flex-wrap: wrap; align-items: start; gap: 28px; margin-top: 24px }
  figure { margin: 0 } .cut { filter: drop-shadow(0 1px 3px #0004) }
  figcaption { margin-bottom: 6px; font-size: 13px; color: var(--soft) }
  .paper { padding: 3ch 3ch 0; color: #26222a; background: #fff; font: min(15px, calc((100vw - 40px) / (var(--columns) + 6) / .61)) / 1.5 ui-monospace, Menlo, Consolas, "DejaVu Sans Mono", monospace }
  .paper { --teeth: #0000, #000 1deg 89deg, #0000 90deg; --end: conic-gradient(from -45deg at bottom, var(--teeth)) bottom / 12px 51% repeat-x; mask: conic-gradient(from 135deg at top, var(--teeth)) top / 12px 51% repeat-x, var(--end) }
  .uncut .paper { --end: linear-gradient(#000 calc(100% - 6em), #0000) bottom / 100% 51% no-repeat }
  .paper div { width: calc(var(--columns) * 1ch); white-space: pre }
  .paper .large { width: calc(var(--columns) / 2 * 1ch); font-size: 2em; line-height: 1.25 }
  .bold { font-weight: 700 } .centred { text-align: center }
  svg { display: inline-block; margin: .75em 0 0; vertical-align: top; shape-rendering: crispEdges; fill: currentColor }
  hr { margin: 8px -3ch; border: 0; border-top: 2px dashed #a39caa } hr:last-child { margin: 0; border: 0; height: 8px }
  @media (prefers-reduced-motion: no-preference) { .new .paper { animation: print 1.2s linear } }
  @keyframes print { from { clip-path: inset(0 0 100%) } to { clip-path: inset(0) } }`;
