import { useWindowDimensions, type ViewStyle } from "react-native";

export { audNum, formatCurrency, numGrouping, rp, rpNum } from "../base/money/format";

export const colors = {
  navy: "#16215E",
  navyDark: "#101845",
  navyTint: "#C6CFE8",
  stroke: "#CBD2DE",
  orange: "#F5820D",
  orangeDark: "#D96F00",
  green: "#1FA855",
  greenDark: "#1B7A43",
  blue: "#1B5BD7",
  blueDark: "#1438C9",
  amber: "#D99A00",
  amberDark: "#9A6B00",
  red: "#D33A3F",
  bg: "#F2F4F7",
  /** Surfaces: cards, fields, secondary buttons. */
  card: "#FFFFFF",
  /** Text and marks on a dark or coloured ground. */
  white: "#FFFFFF",
  text: "#1A1A2E",
  muted: "#4A5568",
  faint: "#8A93A6",
  line: "#E2E6EE",
  paleBlue: "#EAF2FF",
  paleOrange: "#FFF4E8",
  paleGreen: "#E8F7EE",
  paleRed: "#FDECEC",
  paleAmber: "#FFF6E0",
} as const;

export const fonts = {
  regular: "HKGrotesk-Regular",
  medium: "HKGrotesk-Medium",
  semibold: "HKGrotesk-SemiBold",
  bold: "HKGrotesk-Bold",
} as const;

export const radius = {
  xs: 6,
  sm: 8,
  md: 10,
  lg: 12,
  input: 14,
  xl: 16,
  cta: 28,
  pill: 999,
} as const;

/** From this width on a window gets the tablet layout. */
export const TABLET_BP = 768;

export function useIsWide(breakpoint: number = TABLET_BP): boolean {
  return useWindowDimensions().width >= breakpoint;
}

/** The white column at the right edge: the paper, or a sheet in its place. */
export const PAPER_WIDTH = 400;

/** An upright tablet is narrower: there the paper would take half of the screen, and its work would be cut. */
const PAPER_BP = 960;

/** Whether the paper stands beside a screen's work. Where it doesn't, what is on it stands above or below, as on phones. */
export function useHasPaper(): boolean {
  return useIsWide(PAPER_BP);
}

/** Whether a screen's work, beside its paper or without one, is as wide as on a large tablet, for which large things are drawn. */
export function useIsRoomy(): boolean {
  const { width } = useWindowDimensions();
  return (width >= PAPER_BP ? width - PAPER_WIDTH : width) >= 800;
}

/** Whether a small tablet lies on its side: what stands below each other must be tighter there, or scroll. */
export function useIsLow(): boolean {
  return useWindowDimensions().height < 700;
}

/** Columns for a screen's content on a wide window. */
const column = (maxWidth: number): ViewStyle => ({ width: "100%", maxWidth, alignSelf: "center" });
export const wideCenter = column(880);
export const wideCenterSm = column(560);
export const wideCenterLg = column(1024);
