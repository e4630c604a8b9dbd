/**
 * The shapes of which the drawings in this folder are made, so that they all have the same style.
 */

import type { ReactNode } from "react";
import Svg, { Circle, Ellipse, G, Path, Rect } from "react-native-svg";
import { colors, radius } from "../../../ui/theme";
import { findDarkCells } from "../../signIn/QrTabletArt";

export const SHADE = "#DBE4F6";

type Positioned = { x: number; y: number; children?: ReactNode };
type Box = Positioned & { width: number; height: number };

const translateTo = (x: number, y: number) => `translate(${x} ${y})`;

type SceneProps = { height: number; isWide?: boolean; children: ReactNode };

/** The background of a drawing. It scales the drawing to `height`. */
export function Scene({ height, isWide = false, children }: SceneProps) {
  const width = isWide ? 560 : 320;
  return (
    <Svg aria-hidden width="100%" height={height} viewBox={`0 0 ${width} 230`}>
      <Rect x={54} y={6} width={width - 108} height={212} rx={106} fill={colors.paleBlue} />
      <Ellipse cx={width / 2} cy={213} rx={width / 2 - 36} ry={8} fill={SHADE} />
      {children}
    </Svg>
  );
}

/** A tablet or a phone. The positions of `children` are relative to its screen. */
export function Device({ x, y, width, height, children }: Box) {
  const edge = 7;
  return (
    <G transform={translateTo(x, y)}>
      <Rect width={width} height={height} rx={radius.input} fill={colors.navyDark} />
      <Rect
        x={edge}
        y={edge}
        width={width - 2 * edge}
        height={height - 2 * edge}
        rx={radius.sm}
        fill={colors.white}
      />
      <G transform={translateTo(edge, edge)}>{children}</G>
    </G>
  );
}

/** A sheet of paper or a card with a shadow. */
export function Card({ x, y, width, height, children }: Box) {
  return (
    <G transform={translateTo(x, y)}>
      <Rect y={3} width={width} height={height} rx={radius.md} fill={colors.navy} opacity={0.12} />
      <Rect
        width={width}
        height={height}
        rx={radius.md}
        fill={colors.white}
        stroke={SHADE}
        strokeWidth={1}
      />
      {children}
    </G>
  );
}

/** A web page in a browser window. */
export function BrowserWindow({ x, y, width, height, children }: Box) {
  const bar = 16;
  return (
    <Card x={x} y={y} width={width} height={height}>
      <Path
        d={`M0 ${bar}V10a10 10 0 0 1 10 -10H${width - 10}a10 10 0 0 1 10 10V${bar}z`}
        fill={colors.navy}
      />
      {[10, 18, 26].map((dot) => (
        <Circle key={dot} cx={dot} cy={bar / 2} r={2.2} fill={colors.navyTint} />
      ))}
      <G transform={translateTo(0, bar)}>{children}</G>
    </Card>
  );
}

type LineProps = { x: number; y: number; width: number; height?: number; color?: string };

/** A bar that represents a line of text. */
export function Line({ x, y, width, height = 6, color = SHADE }: LineProps) {
  return <Rect x={x} y={y} width={width} height={height} rx={height / 2} fill={color} />;
}

/** A drawing of a QR code. It can't be scanned. */
export function Code({ x, y, size }: { x: number; y: number; size: number }) {
  const cells = findDarkCells().map(({ row, column }) => `M${column} ${row}h1v1h-1z`);
  return (
    <Path
      d={cells.join("")}
      fill={colors.navy}
      transform={`${translateTo(x, y)} scale(${size / 11})`}
    />
  );
}

export function CheckMark({ x, y, size }: { x: number; y: number; size: number }) {
  return (
    <G transform={`${translateTo(x, y)} scale(${size / 24})`}>
      <Circle r={12} fill={colors.green} />
      <Path
        d="M-5 0.5 L-1.5 4 L5 -3.5"
        fill="none"
        stroke={colors.white}
        strokeWidth={2.6}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </G>
  );
}

export function Coins({ x, y, count }: { x: number; y: number; count: number }) {
  return (
    <G transform={translateTo(x, y)}>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a pile of coins that are all alike
        <G key={index} transform={translateTo(0, -8 * index)}>
          <Path d="M-18 0v7a18 7 0 0 0 36 0v-7z" fill={colors.orangeDark} />
          <Ellipse rx={18} ry={7} fill={colors.orange} />
        </G>
      ))}
      <Ellipse cy={-8 * (count - 1)} rx={11} ry={3.8} fill="#FFE3C6" />
    </G>
  );
}
