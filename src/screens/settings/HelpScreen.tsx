/*
 * Lists the questions as panels that open and close, followed by a panel with contact text. One
 * state value holds the number of the open question, and every panel compares itself with it, so
 * opening one closes the other without further code. The texts come from the translations by
 * number, and the contact text gets the short name of the time zone filled in.
 */
import { useState } from "react";
import { StyleSheet, TouchableOpacity } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getTimezoneShort } from "../../base/time/zone";
import { AppText } from "../../ui/AppText";
import { Panel } from "../../ui/Panel";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, useIsWide, wideCenterLg } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";

/**
 * Each number is part of two translation keys: 3 stands for `help_faq3_q` and `help_faq3_a`. A new
 * number therefore needs both texts. `as const` keeps the literal numbers in the type, so that the
 * keys built from them are exact too.
 */
const QUESTIONS = [1, 2, 3, 4, 5, 6, 7, 8] as const;

/** Answers frequent questions. At most one answer is open. */
export function HelpScreen() {
  const { t } = useLang();
  const size = useIsWide() ? 17 : 16;
  // The first answer is open at the start. Null means that all are closed.
  const [shownQuestion, setShownQuestion] = useState<number | null>(1);
  return (
    <Screen title={t("help.title")} sub={t("help.sub")} onBack={goBack}>
      <ScrollView contentContainerStyle={[styles.content, wideCenterLg]}>
        {QUESTIONS.map((each) => {
          // If 1 is open, a press on 3 stores 3, which also closes 1. A second press on 3 stores
          // null.
          const isOpen = each === shownQuestion;
          return (
            <Panel key={each} style={styles.card}>
              <TouchableOpacity
                accessibilityRole="button"
                aria-expanded={isOpen}
                onPress={() => setShownQuestion(isOpen ? null : each)}
                style={styles.question}
              >
                <AppText weight="semibold" size={size} color={colors.navy} style={styles.words}>
                  {t(`help_faq${each}_q`)}
                </AppText>
                <AppText weight="bold" size={22} color={colors.navy}>
                  {isOpen ? "-" : "+"}
                </AppText>
              </TouchableOpacity>
              {isOpen ? (
                <AppText size={size - 1} style={styles.answer}>
                  {t(`help_faq${each}_a`)}
                </AppText>
              ) : null}
            </Panel>
          );
        })}
        <Panel title={t("help.more")}>
          <AppText size={size - 1} style={styles.answerText}>
            {fillPlaceholders(t("help.contact"), { tz: getTimezoneShort() })}
          </AppText>
        </Panel>
      </ScrollView>
    </Screen>
  );
}

const styles = StyleSheet.create({
  content: { gap: 8, padding: 16 },
  card: { gap: 0, paddingVertical: 0 },
  question: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 56 },
  words: { flex: 1, lineHeight: 22 },
  answer: { paddingBottom: 16, lineHeight: 24 },
  answerText: { lineHeight: 24 },
});
