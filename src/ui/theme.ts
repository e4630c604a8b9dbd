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
  /** Cards, fields and secondary buttons. */
  card: "#FFFFFF",
  /** Text and icons on a dark or coloured background. */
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

/** Windows of at least this width get the tablet layout. */
export const TABLET_BP = 768;

export function useIsWide(breakpoint: number = TABLET_BP): boolean {
  return useWindowDimensions().width >= breakpoint;
}

/** The width of the white side column at the right edge. A sheet can take its place. */
export const SIDE_COLUMN_WIDTH = 400;

/**
 * The smallest window width with a side column. Most tablets in portrait are narrower: there the
 * column would take half of the screen.
 */
const SIDE_COLUMN_BP = 960;

/**
 * Whether the window is wide enough for a side column. If it isn't, the screen has to show the
 * column's content elsewhere, for example below the rest or in a sheet.
 */
export function useHasSideColumn(): boolean {
  return useIsWide(SIDE_COLUMN_BP);
}

/**
 * Whether a screen's content has at least 800 px of width, as on a large tablet. Then it can have
 * more columns or larger cards. In a window with room for a side column, the column's width is
 * subtracted, even if the screen has no such column.
 */
export function useHasWideContent(): boolean {
  const { width } = useWindowDimensions();
  return (width >= SIDE_COLUMN_BP ? width - SIDE_COLUMN_WIDTH : width) >= 800;
}

/**
 * Whether the window is low, as on a small tablet in landscape. Then layouts must be tighter, or
 * scroll.
 */
export function useIsLowWindow(): boolean {
  return useWindowDimensions().height < 700;
}

/** The style of a centred column with this maximum width. */
const centredColumn = (maxWidth: number): ViewStyle => ({
  width: "100%",
  maxWidth,
  alignSelf: "center",
});
export const wideCenter = centredColumn(880);
export const wideCenterSm = centredColumn(560);
export const wideCenterLg = centredColumn(1024);
