import type { Page } from "@playwright/test";

/**
 * An upright tablet, a counter terminal with a Full HD screen, a small tablet, and a phone on its
 * side. The screens are designed for other sizes, so faults in the layout are most likely at these.
 */
const CHECKED_SIZES = [
  { width: 800, height: 1280 },
  { width: 1280, height: 720 },
  { width: 1024, height: 600 },
  { width: 844, height: 390 },
];

/** A small handheld. Only screens that must fit on it are checked at this size. */
export const SMALL_PHONE = { width: 320, height: 534 };

/** The heights of a tablet's status bar, and of its navigation bar with three buttons. */
const SYSTEM_BARS = { top: 24, bottom: 48 };

/**
 * Returns the buttons, and the texts with digits, that can't be read or tapped on the current
 * screen, at each of these sizes. Other texts aren't checked.
 */
export async function findLayoutFaults(
  page: Page,
  screen: string,
  sizes = CHECKED_SIZES,
): Promise<string[]> {
  const browser = await page.context().newCDPSession(page);
  await browser.send("Emulation.setSafeAreaInsetsOverride", { insets: SYSTEM_BARS });
  const faults: string[] = [];
  const usualSize = page.viewportSize();
  for (const size of sizes) {
    await page.setViewportSize(size);
    const at = `${screen} at ${size.width} × ${size.height}: `;
    // An animation may look like a fault, and so does a screen that a busy machine hasn't drawn
    // again yet. So the check is repeated.
    let found = await page.evaluate(findFaultsInPage, SYSTEM_BARS);
    for (let n = 0; n < 20 && found.length > 0; n++) {
      await page.waitForTimeout(150);
      found = await page.evaluate(findFaultsInPage, SYSTEM_BARS);
    }
    faults.push(...found.map((fault) => at + fault));
  }
  if (usualSize) await page.setViewportSize(usualSize);
  return faults;
}

/** Runs in the browser's page, so it can't use anything from outside this function. */
async function findFaultsInPage(bars: typeof SYSTEM_BARS): Promise<string[]> {
  // After the window has changed, the screen needs a moment to be drawn again.
  for (let n = 0; n < 2; n++) await new Promise(requestAnimationFrame);
  type Box = { left: number; top: number; right: number; bottom: number };
  const PRESSABLE = "button, input, [role=button], [role=radio], [role=tab], [role=switch]";
  const faults = new Set<string>();

  const intersect = (a: Box, b: Box): Box => ({
    left: Math.max(a.left, b.left),
    top: Math.max(a.top, b.top),
    right: Math.min(a.right, b.right),
    bottom: Math.min(a.bottom, b.bottom),
  });
  const isEmpty = ({ left, top, right, bottom }: Box, slack = 0) =>
    right - left <= slack || bottom - top <= slack;
  const canScroll = (element: Element) =>
    /auto|scroll/.test(getComputedStyle(element).overflow) &&
    (element.scrollHeight > element.clientHeight + 1 ||
      element.scrollWidth > element.clientWidth + 1);

  /** The visible part of a box. Returns null if the user can scroll to the hidden part. */
  function visiblePart(element: Element, box: Box): Box | null {
    let part = box;
    for (let outer = element.parentElement; outer; outer = outer.parentElement) {
      if (getComputedStyle(outer).overflow === "visible") continue;
      const inside = intersect(part, outer.getBoundingClientRect());
      const isCut =
        inside.right - inside.left < part.right - part.left - 1 ||
        inside.bottom - inside.top < part.bottom - part.top - 1;
      if (isCut && canScroll(outer)) return null;
      part = inside;
    }
    const bottom = innerHeight - bars.bottom;
    return intersect(part, { left: 0, top: bars.top, right: innerWidth, bottom });
  }

  /** Whether another visible element covers the middle of the box. */
  function isCovered(element: Element, { left, top, right, bottom }: Box): boolean {
    const hit = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
    if (!hit || element.contains(hit)) return false;
    for (let above: Element | null = hit; above && !above.contains(element); ) {
      if (getComputedStyle(above).backgroundColor !== "rgba(0, 0, 0, 0)") return true;
      above = above.parentElement;
    }
    return false;
  }

  const blockOf = (element: Element): Element | null => {
    let block: Element | null = element;
    while (block && getComputedStyle(block).display === "inline") block = block.parentElement;
    return block;
  };

  const isShown = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

  // If a dialog is open, only the dialog is checked, because it may cover the rest.
  const above = [...document.querySelectorAll("[aria-modal=true]")].filter(isShown).at(-1);
  const checkedRoot = above ?? document.body;
  const range = document.createRange();
  const texts: { label: string; box: Box; element: Element }[] = [];
  const walker = document.createTreeWalker(checkedRoot, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode;
    const element = node.parentElement;
    const text = node.textContent?.trim();
    if (!element || !text || element.closest("script, style, noscript") || !isShown(element))
      continue;
    range.selectNodeContents(node);
    const drawn = range.getBoundingClientRect();
    // Text that was replaced by an ellipsis isn't visible, so its room doesn't count.
    const endsEarly = getComputedStyle(element).overflow !== "visible";
    const textBox = endsEarly ? intersect(drawn, element.getBoundingClientRect()) : drawn;
    const isChecked = /\d/.test(text) || !!element.closest(PRESSABLE);
    // Words of 30 characters and more are ids. They may break or be cut.
    if (!isChecked || isEmpty(textBox) || /\S{30}/.test(text)) continue;
    const label = `"${element.textContent?.slice(0, 50)}"`;

    const button = element.closest(PRESSABLE);
    // A text without digits may be cut at its end, unless it is the only text of a button.
    const canBeCut = !/\d/.test(text) && button?.textContent?.trim() !== text;
    const style = getComputedStyle(element);
    const isOneLine = style.whiteSpace.startsWith("nowrap") || style.whiteSpace === "pre";
    const isCut =
      element.scrollWidth > element.clientWidth + 1 ||
      (!isOneLine && element.scrollHeight > element.clientHeight + 8);
    if (style.overflow !== "visible" && isCut && !canBeCut) faults.add(`${label} is cut`);
    for (const { 0: word, index } of (node.textContent ?? "").matchAll(/[^\s/-]+/g)) {
      range.setStart(node, index);
      range.setEnd(node, index + word.length);
      const tops = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)));
      if (tops.size > 1) faults.add(`${label} breaks inside "${word}"`);
    }
    const part = visiblePart(element, textBox);
    if (!part) continue;
    if (part.right - part.left < textBox.right - textBox.left - 2 && style.overflow === "visible") {
      faults.add(`${label} reaches beyond its edge`);
    } else if (part.bottom - part.top < (textBox.bottom - textBox.top) * 0.7) {
      faults.add(`${label} can't be scrolled into view`);
    } else if (isCovered(element, part)) {
      faults.add(`${label} is covered`);
    }
    // Leaves out the empty space above and below the letters, which may touch the next line.
    const lineGap = parseFloat(style.fontSize) * 0.1;
    const box = { ...part, top: part.top + lineGap, bottom: part.bottom - lineGap };
    texts.push({ label, box, element });
  }
  for (const [index, one] of texts.entries()) {
    for (const other of texts.slice(index + 1)) {
      // Both are parts of one text, which may go on in the next line.
      if (blockOf(one.element) === blockOf(other.element)) continue;
      if (!isEmpty(intersect(one.box, other.box), 3))
        faults.add(`${one.label} lies on ${other.label}`);
    }
  }
  for (const button of checkedRoot.querySelectorAll(PRESSABLE)) {
    if (!isShown(button)) continue;
    const box = button.getBoundingClientRect();
    const part = visiblePart(button, box);
    if (!part || isEmpty(box)) continue;
    const name = button.getAttribute("aria-label") ?? button.textContent ?? "";
    if ((part.right - part.left) * (part.bottom - part.top) < box.width * box.height * 0.9) {
      faults.add(`button "${name.slice(0, 50)}" is cut`);
    } else if (isCovered(button, part)) {
      faults.add(`button "${name.slice(0, 50)}" is covered`);
    }
  }
  return [...faults];
}
