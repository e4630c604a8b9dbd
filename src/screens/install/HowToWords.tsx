import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius, useIsWide } from "../../ui/theme";

/**
 * A part of a sentence. `strong`: a word that the user will find on the explained web page; it is
 * shown in bold.
 */
type TextPart = string | { strong: string };

export const strong = (text: string): TextPart => ({ strong: text });

const textOf = (word: TextPart) => (typeof word === "string" ? word : word.strong);

export function LeadText({ words }: { words: TextPart[] }) {
  const wide = useIsWide();
  return <Phrase words={words} size={wide ? 17 : 15} />;
}

/** An instruction with a bullet point. `children`: a drawing of what to look for. */
export function BulletPoint({ words, children }: { words: TextPart[]; children?: ReactNode }) {
  const wide = useIsWide();
  return (
    <View style={styles.bullet}>
      <View style={styles.dot} />
      <Phrase words={words} size={wide ? 16 : 14} />
      {children}
    </View>
  );
}

/**
 * Joins the words with blanks. Empty ones are left out, because not every language needs each of
 * them.
 */
function Phrase({ words, size }: { words: TextPart[]; size: number }) {
  const filledWords = words.filter((word) => textOf(word) !== "");
  return (
    <AppText size={size} style={styles.phrase}>
      {filledWords.map((word, index) => (
        <AppText
          key={textOf(word)}
          size={size}
          weight={typeof word === "string" ? "regular" : "bold"}
          style={typeof word === "string" ? undefined : styles.strong}
        >
          {index > 0 ? ` ${textOf(word)}` : textOf(word)}
        </AppText>
      ))}
    </AppText>
  );
}

const styles = StyleSheet.create({
  bullet: { flexDirection: "row", alignItems: "center", gap: 8 },
  dot: { width: 6, height: 6, borderRadius: radius.pill, backgroundColor: colors.orange },
  phrase: { flexShrink: 1, lineHeight: 23 },
  strong: { fontStyle: "italic", color: colors.navy },
});
