import { useState } from "react";
import { ActivityIndicator, ScrollView, StyleSheet, TouchableOpacity, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText } from "../../ui/AppText";
import { BackChevron } from "../../ui/BackChevron";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { MapPin, Search } from "../../ui/icons";
import { ScreenRoot } from "../../ui/ScreenRoot";
import { colors, radius, useIsWide, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { canGoBack, goBack, openRoute } from "../navigation";
import { BranchCard } from "./BranchCard";
import { BUILT_IN_BRANCHES, findBranches } from "./builtInBranches";
import { useBranches } from "./useBranches";

// The text table has no words for these two.
const ownTexts = {
  id: { builtIn: ",daftar cabang bawaan (dev).", retry: "Coba lagi" },
  en: { builtIn: ",built-in branch list (dev).", retry: "Try again" },
} as const;

/** The first step of binding a device: which branch it stands in. */
export function SelectBranchScreen() {
  const { t, lang } = useLang();
  const { bottom } = useSafeAreaInsets();
  const wide = useIsWide();
  const { branches, state, reload } = useBranches();
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [search, setSearch] = useState("");

  const listed = branches.length > 0 ? branches : BUILT_IN_BRANCHES;
  const found = findBranches(listed, search);
  // Until somebody chooses, the backend's first branch is the choice.
  const selectedId = chosenId ?? branches[0]?.id;
  const selected = listed.find(({ id }) => id === selectedId);
  const choose = () => {
    if (selected) {
      openRoute("TerminalPicker", { branchId: selected.id, branchName: selected.name });
    }
  };

  return (
    <ScreenRoot style={styles.screen}>
      <View style={[styles.content, wide && wideCenterSm]}>
        <View style={styles.top}>
          {canGoBack() ? (
            <TouchableOpacity
              accessibilityRole="button"
              accessibilityLabel={t("c_back")}
              onPress={goBack}
              style={styles.back}
            >
              <BackChevron color="#4A4A4A" />
            </TouchableOpacity>
          ) : null}
        </View>
        <View style={styles.title}>
          <AppText accessibilityRole="header" weight="bold" size={wide ? 30 : 26}>
            {t("branch_pick_title")}
          </AppText>
          <MapPin color={colors.orange} size={wide ? 30 : 26} />
        </View>
        <AppText size={15} color={colors.muted} style={styles.lead}>
          {t("sel_desc")}
        </AppText>

        {state === "loading" ? (
          <ActivityIndicator color={colors.orange} style={styles.spinner} />
        ) : (
          <>
            {state === "failed" ? (
              <View style={styles.failure}>
                <AppText weight="medium" color={colors.red} style={styles.failureText}>
                  {t("need_be")}
                </AppText>
                <AppButton
                  size="sm"
                  variant="secondary"
                  fullWidth={false}
                  title={ownTexts[lang].retry}
                  onPress={reload}
                  style={styles.retry}
                />
              </View>
            ) : null}
            {branches.length === 0 ? (
              <AppText size={13} color={colors.muted} style={styles.builtIn}>
                {t("mode_local") + ownTexts[lang].builtIn}
              </AppText>
            ) : null}
            <View style={styles.search}>
              <AppInput
                value={search}
                onChangeText={setSearch}
                placeholder={t("sel_search_ph")}
                accessibilityLabel={t("sel_search_ph")}
                autoCorrect={false}
                boxStyle={styles.searchBox}
              />
              <View pointerEvents="none" style={styles.searchGlyph}>
                <Search color={colors.faint} size={20} />
              </View>
            </View>
            <ScrollView
              style={styles.list}
              contentContainerStyle={styles.cards}
              keyboardShouldPersistTaps="handled"
            >
              {found.map((branch) => (
                <BranchCard
                  key={branch.id}
                  branch={branch}
                  selected={branch.id === selectedId}
                  onPress={() => setChosenId(branch.id)}
                />
              ))}
              {found.length === 0 ? (
                <AppText color={colors.muted} style={styles.empty}>
                  {t(state === "failed" ? "need_be" : "sel_empty")}
                </AppText>
              ) : null}
            </ScrollView>
          </>
        )}
      </View>
      <View style={[styles.footer, wide && wideCenterSm, { paddingBottom: bottom + 16 }]}>
        <AppButton
          title={t("sel_choose")}
          disabled={state !== "loaded" || !selected}
          onPress={choose}
        />
      </View>
    </ScreenRoot>
  );
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.bg },
  content: { flex: 1, paddingHorizontal: 20 },
  top: { height: 52, justifyContent: "center" },
  back: { width: 44, height: 44, justifyContent: "center" },
  title: { flexDirection: "row", alignItems: "center", gap: 8 },
  lead: { marginTop: 6, lineHeight: 22 },
  spinner: { marginTop: 40 },
  failure: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    marginTop: 16,
    padding: 12,
    borderRadius: radius.lg,
    backgroundColor: colors.paleRed,
  },
  failureText: { flex: 1, lineHeight: 20 },
  retry: { marginTop: 0 },
  builtIn: { marginTop: 12 },
  search: { marginTop: 16 },
  searchBox: { paddingLeft: 46 },
  searchGlyph: { position: "absolute", left: 16, top: 0, bottom: 0, justifyContent: "center" },
  list: { flex: 1, marginTop: 14 },
  cards: { gap: 10, paddingBottom: 16 },
  empty: { marginTop: 24, textAlign: "center" },
  footer: { paddingHorizontal: 20 },
});
