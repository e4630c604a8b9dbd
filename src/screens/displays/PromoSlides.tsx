/*
 * Rotates through promotions, each with a picture, a code, a name and a row of dots. The timer and
 * the dots both write `index`, and rendering derives `shownIndex` from it, which picks the slide,
 * the picture and the marked dot. The timer depends on the number of promotions alone, so a tap
 * doesn't restart it.
 */
import { useEffect, useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { callRepeatedly } from "../../base/callRepeatedly";
import type { ShownPromotion } from "../../shop/displays/shownPromotions";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { BagArt, BrandArt, CupArt } from "./art";
import { useWallLayout } from "./useWallLayout";

const PROMOTION_MS = 5000;

type PromoSlidesProps = { slides: readonly ShownPromotion[]; servesFood: boolean };

/** Shows one promotion after the other. A tap on a dot shows its promotion. */
export function PromoSlides({ slides, servesFood }: PromoSlidesProps) {
  const { isTablet: wide, scale } = useWallLayout();
  const [index, setIndex] = useState(0);
  const count = slides.length;
  useEffect(() => {
    // One promotion has nothing to change to, and with none `% count` would store NaN.
    if (count < 2) return;
    // React runs what `callRepeatedly` returns as the effect's cleanup when `count` changes or the
    // component unmounts. With 3 promotions, `index` goes 0, 1, 2, 0.
    return callRepeatedly(PROMOTION_MS, () => setIndex((current) => (current + 1) % count));
  }, [count]);
  // A pull may have removed promotions, so `index` can be too high.
  const shownIndex = index % count;
  // If `index` is 4 and 3 promotions are left, this is the one at 1. Without promotions
  // `shownIndex` is NaN and `slide` is undefined, hence the `?.` below.
  const slide = slides[shownIndex];
  // The bag comes at 1, 4, 7 and so on. The other positions share one picture, which depends on
  // `servesFood`.
  const Picture = shownIndex % 3 === 1 ? BagArt : servesFood ? CupArt : BrandArt;
  return (
    <View style={[styles.card, wide && styles.cardWide]}>
      <View style={wide ? styles.pictureWide : styles.picture}>
        <Picture />
      </View>
      <View style={[styles.words, wide && styles.wordsWide]}>
        <AppText
          weight="bold"
          size={wide ? 72 * scale : 28}
          color={colors.navy}
          numberOfLines={wide ? 1 : 2}
        >
          {slide?.code}
        </AppText>
        <AppText size={wide ? 36 * scale : 17} numberOfLines={2}>
          {slide?.name}
        </AppText>
      </View>
      <View style={styles.dots}>
        {slides.map(({ code, name }, slideIndex) => (
          <TouchableOpacity
            key={`${code} ${name}`}
            accessibilityRole="button"
            accessibilityLabel={code || name}
            aria-selected={slideIndex === shownIndex}
            onPress={() => setIndex(slideIndex)}
            style={styles.touch}
          >
            <View style={[styles.dot, slideIndex === shownIndex && styles.current]} />
          </TouchableOpacity>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { margin: 12, overflow: "hidden", borderRadius: 16, backgroundColor: colors.card },
  cardWide: { flex: 1, margin: 24, borderRadius: 24 },
  picture: { height: 180, backgroundColor: colors.paleOrange },
  pictureWide: { height: "58%", backgroundColor: colors.paleOrange },
  words: { padding: 16, paddingBottom: 4, gap: 2 },
  wordsWide: { flex: 1, justifyContent: "center", paddingHorizontal: 40, gap: 8 },
  dots: { flexDirection: "row", justifyContent: "center", minHeight: 16, paddingBottom: 6 },
  touch: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  dot: { width: 14, height: 14, borderRadius: 7, backgroundColor: colors.stroke },
  current: { width: 32, backgroundColor: colors.navy },
});
