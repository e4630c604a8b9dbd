/*
 * Shows entries as one card with rounded outer corners, built from rows that each draw their part
 * of the border. While `entries` is null, the list gets no data and its empty slot holds grey
 * placeholder rows; an empty array puts the caller's `empty` element there instead. The header is
 * shown in both cases.
 */
import type { ReactElement } from "react";
import { StyleSheet, View } from "react-native";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { FlatList } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";

type EntryListProps<Entry> = {
  /** null until the entries are loaded. */
  entries: readonly Entry[] | null;
  renderEntry: (entry: Entry) => ReactElement;
  /** Shown above the list, and scrolls with it. */
  header?: ReactElement;
  empty: ReactElement;
};

/**
 * Each `id` must be unique in the list, because it is the row's key.
 */
export function EntryList<Entry extends { id: string }>(props: EntryListProps<Entry>) {
  const { entries, renderEntry, header, empty } = props;
  const wide = useIsWide();
  // With three entries this is 2. A single entry has index 0 and is both first and last, so all
  // its corners are round.
  const lastIndex = (entries?.length ?? 0) - 1;
  return (
    <FlatList
      data={entries ?? []}
      keyExtractor={({ id }) => id}
      initialNumToRender={12}
      ListHeaderComponent={header}
      ListEmptyComponent={entries ? <View style={styles.empty}>{empty}</View> : <LoadingRows />}
      renderItem={({ item, index }) => (
        <View style={[styles.row, index === 0 && styles.first, index === lastIndex && styles.last]}>
          {renderEntry(item)}
        </View>
      )}
      contentContainerStyle={[styles.content, wide && styles.wideContent]}
    />
  );
}

/**
 * The 3 below is the index of the last of these four rows and must change with their number.
 */
function LoadingRows() {
  return ["a", "b", "c", "d"].map((key, index) => (
    <View
      key={key}
      style={[styles.row, styles.waiting, index === 0 && styles.first, index === 3 && styles.last]}
    >
      <LoadingPlaceholder width="45%" height={12} />
      <LoadingPlaceholder width="70%" height={12} />
    </View>
  ));
}

/**
 * Rows have no top border, so that two neighbours share one line; `first` adds it back for the top
 * row.
 */
const styles = StyleSheet.create({
  content: { flexGrow: 1, padding: 12 },
  wideContent: { padding: 16 },
  empty: { flexGrow: 1, minHeight: 280 },
  row: {
    borderWidth: 1,
    borderTopWidth: 0,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  first: { borderTopWidth: 1, borderTopLeftRadius: radius.xl, borderTopRightRadius: radius.xl },
  last: { borderBottomLeftRadius: radius.xl, borderBottomRightRadius: radius.xl },
  waiting: { justifyContent: "center", gap: 8, height: 72, paddingHorizontal: 16 },
});
