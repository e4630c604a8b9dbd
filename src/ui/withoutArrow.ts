/** The titles of ways on end with an arrow. The kit draws it, since in the text's own face it is hardly seen. */
export const withoutArrow = (title: string): string => title.replace(/\s+›$/, "");
