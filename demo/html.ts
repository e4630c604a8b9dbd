/** HTML in which all texts are escaped. */
export type Html = { markup: string };

type Part = string | number | Html | readonly Html[];

/**
 * Builds HTML from a template. Escapes every inserted text, because tills send whatever their users
 * type.
 */
export function html(template: TemplateStringsArray, ...parts: readonly Part[]): Html {
  return { markup: String.raw({ raw: template }, ...parts.map(toMarkup)) };
}

function toMarkup(part: Part): string {
  if (typeof part === "object") {
    return "markup" in part ? part.markup : part.map(({ markup }) => markup).join("");
  }
  return String(part).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}
