/**
 * Removes the arrow ("›") at the end of a button's title. The components draw an icon instead,
 * because the font's arrow is hardly visible.
 */
export const withoutArrow = (title: string): string => title.replace(/\s+›$/, "");
