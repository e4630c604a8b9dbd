export const sectionName = (section: string, _t: unknown): string => section;
