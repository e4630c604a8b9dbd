import { Pressable, StyleSheet, View } from "react-native";
import type { FloorTable } from "../../shop/orders/floor";
import { ScrollView } from "../../ui/scrolling";
import { useHasWideContent, useIsWide } from "../../ui/theme";
import { TableTile } from "./TableTile";

type TableGridProps = {
  tables: readonly FloorTable[];
  /** The ids of the tables whose orders are on hold. */
  held: ReadonlySet<string>;
  /** A text about a table's guests, by table id. Tables without such a text are missing. */
  guests: Readonly<Record<string, string>>;
  selected: string | null;
  onSelect: (id: string) => void;
  /** Called when the user taps beside the tiles. */
  onBeside: () => void;
};

/** The tables as tiles of equal size. A floor of the usual size is visible without scrolling. */
export function TableGrid(props: TableGridProps) {
  const { tables, held, guests, selected, onSelect, onBeside } = props;
  const wide = useIsWide();
  const perRow = wide ? 4 : 3;
  const hasWideContent = useHasWideContent();
  const look = wide ? tabletStyles : phoneStyles;
  const heightStyle = hasWideContent ? styles.tall : styles.low;
  const rows = Array.from({ length: Math.ceil(tables.length / perRow) }, (_, row) =>
    tables.slice(row * perRow, (row + 1) * perRow),
  );
  return (
    <ScrollView style={styles.grid} contentContainerStyle={styles.content}>
      <Pressable accessible={false} onPress={onBeside} style={[styles.ground, look.ground]}>
        {rows.map((row) => (
          <View key={row[0]?.id} style={[styles.row, look.row, heightStyle]}>
            {row.map(({ id, no, seats, state, total, seatedMin }) => (
              <View key={id} style={styles.place}>
                <TableTile
                  id={id}
                  seats={seats}
                  state={state}
                  total={total}
                  number={no}
                  timer={seatedMin}
                  held={held.has(id)}
                  guest={guests[id] ?? ""}
                  selected={id === selected}
                  isLarge={hasWideContent}
                  onPress={onSelect}
                />
              </View>
            ))}
            {Array.from({ length: perRow - row.length }, (_, cellIndex) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a free place has no other name
              <View key={cellIndex} style={styles.place} />
            ))}
          </View>
        ))}
      </Pressable>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  grid: { flex: 1 },
  content: { flexGrow: 1 },
  ground: { flexGrow: 1 },
  row: { flexDirection: "row", flexGrow: 1 },
  place: { flex: 1 },
  // All rows have the same height, which is enough for the texts of a merged table. If a filter
  // leaves only a few tiles, these hardly grow.
  tall: { flexBasis: 156, minHeight: 156, maxHeight: 176 },
  low: { flexBasis: 118, minHeight: 118, maxHeight: 128 },
});

const tabletStyles = StyleSheet.create({
  ground: { gap: 10, padding: 12, paddingLeft: 16 },
  row: { gap: 10 },
});

const phoneStyles = StyleSheet.create({
  ground: { gap: 6, padding: 8, paddingTop: 0 },
  row: { gap: 6 },
});
