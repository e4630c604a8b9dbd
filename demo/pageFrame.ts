/*
 * Makes the frame that the live demo pages share: style, header, main part and a script that keeps
 * them up to date. The server renders the complete page for each request. The script fetches the
 * same path again every second and after each click, and copies the header and main part into the
 * open page if their markup has changed. Title, style and script are not copied, so a change to
 * them shows only after a reload.
 */
import { type Html, html } from "./html";
import type { Reply } from "./http";

type Page = { title: string; style: string; header: Html; main: Html };

/**
 * Builds a web page that refreshes itself. A click on a button with `data-post` sends the text in
 * `data-body` to the address in `data-post`. Elements with a new id get the class "new".
 */
export function buildLivePage({ title, style, header, main }: Page): Reply {
  // Texts such as the title are escaped here, while an object with `markup` goes in as it is. CSS
  // and script need that form, because an escaped `>` would break selectors and arrow functions.
  // So `style` must be the page's own CSS, without any text that was received.
  const { markup } = html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<link rel="icon" href="data:,">
<title>${title}</title>
<style>${{ markup: STYLE + style }}</style>
<header>${header}</header>
<main>${main}</main>
<script>${{ markup: SCRIPT }}</script>
</html>`;
  return { status: 200, type: "text/html; charset=utf-8", body: markup };
}

/**
 * The page's own style follows this in the same element, so with equal specificity the page wins:
 * the printer page widens `body` from 1080px to 1320px this way. Take colours from the variables,
 * since only those change in dark mode.
 */
const STYLE = `
  :root { color-scheme: light dark; --ink: #2b2430; --soft: #766c7d; --line: #e4dde7; --paper: #fff; --ground: #f6f3f7; --accent: #6d3f86 }
  @media (prefers-color-scheme: dark) { :root { --ink: #eee8f0; --soft: #a99db0; --line: #3c3342; --paper: #261f2b; --ground: #1a151e; --accent: #c79be0 } }
  * { box-sizing: border-box }
  body { margin: 0 auto; padding: 24px 20px 64px; max-width: 1080px; font: 15px/1.5 system-ui, sans-serif; color: var(--ink); background: var(--ground) }
  h1 { margin: 0; font-size: 24px } h2 { margin: 32px 0 12px; font-size: 17px }
  p { margin: 0; color: var(--soft) } a { color: var(--accent) }
  button { font: inherit; color: inherit; cursor: pointer }
  .none { padding: 14px 16px; border: 1px solid var(--line); border-radius: 12px; background: var(--paper) }`;

/**
 * Refreshes the page every second. Unchanged parts stay as they are, and opened details stay open.
 */
const SCRIPT = `
  const shown = {};
  const all = (selector) => [...document.querySelectorAll(selector)];
  async function refresh() {
    const page = new DOMParser().parseFromString(await (await fetch(location.pathname)).text(), "text/html");
    const open = all("details[open] > summary").map(({ textContent }) => textContent);
    const known = all("[id]").map(({ id }) => id);
    const focused = document.activeElement?.id;
    for (const part of ["header", "main"]) {
      const latest = page.querySelector(part).innerHTML;
      if (latest !== shown[part]) document.querySelector(part).innerHTML = shown[part] = latest;
    }
    for (const each of all("summary")) each.parentElement.open = open.includes(each.textContent);
    for (const each of all("[id]")) if (!known.includes(each.id)) each.classList.add("new");
    document.getElementById(focused)?.focus({ preventScroll: true });
  }
  setInterval(() => refresh().catch(() => {}), 1000);
  document.addEventListener("click", async ({ target }) => {
    const button = target.closest("[data-post]");
    if (!button) return;
    await fetch(button.dataset.post, { method: "POST", body: button.dataset.body });
    await refresh();
  });`;
