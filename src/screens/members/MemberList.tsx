import { type ReactNode, useCallback, useEffect, useRef } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { MemberEntry } from "../../shop/members/memberList";
import { AppText } from "../../ui/AppText";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorRow } from "../../ui/ErrorRow";
import { UserRoundSearch } from "../../ui/icons";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { NoticeBand } from "../../ui/NoticeBand";
import { FlatList } from "../../ui/scrolling";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { MemberRow, memberRowHeight } from "./MemberRow";
import { MemberSearch } from "./MemberSearch";
import type { Members } from "./useMembers";

type MemberListProps = {
  members: Members;
  search: string;
  onSearch: (text: string) => void;
  chosenId: string;
  onChoose: (id: string) => void;
  onAdd: () => void;
  /** Shown if the search has found no member. */
  addButton: ReactNode;
  /** Whether the merchant allows searching for members in the backend. */
  mayLookUp: boolean;
};

export function MemberList(props: MemberListProps) {
  const { members, search, onSearch, chosenId, onChoose, onAdd, addButton, mayLookUp } = props;
  const { t } = useLang();
  const wide = useIsWide();
  const { all, shown, hasFailed, isSearching } = members;
  const list = useRef<FlatList<MemberEntry>>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each search begins at the top
  useEffect(() => list.current?.scrollToOffset({ offset: 0, animated: false }), [search]);

  const renderItem = useCallback(
    ({ item }: { item: MemberEntry }) => (
      <MemberRow member={item} isChosen={item.id === chosenId} onPress={onChoose} />
    ),
    [chosenId, onChoose],
  );
  const height = memberRowHeight(wide);
  const wanted = search.trim();
  const count = `${shown.length} ${t("mem_registered")}`;
  const isWaiting = all === null || (shown.length === 0 && isSearching);
  return (
    <View style={[styles.column, wide && styles.wideColumn]}>
      <View style={[styles.head, wide && styles.wideHead]}>
        <MemberSearch search={search} onSearch={onSearch} onAdd={onAdd} />
        {mayLookUp ? null : <NoticeBand text={t("mem_lookup_disabled")} />}
        {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
        <AppText size={13} color={colors.muted} numberOfLines={1} style={styles.count}>
          {all ? count + (wanted && fillPlaceholders(t("mem_search_suffix"), { q: wanted })) : ""}
        </AppText>
      </View>
      {isWaiting ? (
        <View style={styles.waiting}>
          {[1, 2, 3].map((row) => (
            <LoadingPlaceholder key={row} width="100%" height={height - 8} />
          ))}
        </View>
      ) : shown.length === 0 ? (
        <EmptyState
          icon={UserRoundSearch}
          title={t("mem_not_found")}
          text={t("mem_not_found_sub")}
          action={addButton}
        />
      ) : (
        <FlatList
          ref={list}
          accessibilityRole="radiogroup"
          data={shown}
          keyExtractor={({ id }) => id}
          renderItem={renderItem}
          getItemLayout={(_, index) => ({ length: height, offset: height * index, index })}
          initialNumToRender={10}
          windowSize={5}
          contentContainerStyle={wide && styles.card}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1 },
  wideColumn: { paddingHorizontal: 16 },
  head: { gap: 4, paddingTop: 8, paddingHorizontal: 12, paddingBottom: 6 },
  wideHead: { paddingHorizontal: 0, paddingBottom: 8 },
  count: { lineHeight: 18 },
  waiting: { flex: 1, gap: 8, paddingHorizontal: 12 },
  card: {
    overflow: "hidden",
    borderWidth: 1,
    borderBottomWidth: 0,
    borderColor: colors.line,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
  },
});
