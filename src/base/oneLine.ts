/** What people call something, on paper and on screens: with line breaks it could look like several things. */
export function oneLine(text: string): string {
  return text.replace(/\s+/g, (gap) => (/[\n\r\u2028\u2029]/.test(gap) ? " " : gap));
}
