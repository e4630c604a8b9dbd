import { useRef } from "react";
import {
  type LayoutChangeEvent,
  StyleSheet,
  TouchableOpacity,
  View,
  type ViewStyle,
} from "react-native";
import { AppText } from "./AppText";
import { ScrollView } from "./scrolling";
import { colors, radius, useIsWide } from "./theme";

type ChoiceProps<Choice extends string> = {
  choices: readonly Choice[];
  labelOf: (choice: Choice) => string;
  /** null while nothing is chosen. */
  chosen: Choice | null;
  onChoose: (choice: Choice) => void;
};

type ChipProps<Choice extends string> = ChoiceProps<Choice> & {
  /** A short text in smaller letters after the label. */
  detailOf?: (choice: Choice) => string;
  /**
   * A number on the chip, for example how many dishes of a category are on the bill. 0 isn't shown.
   */
  countOf?: (choice: Choice) => number;
};

/** Chips for a few choices, one of which can be chosen. They wrap onto further rows. */
export function ChoiceChips<Choice extends string>({
  isOnGround,
  ...props
}: ChipProps<Choice> & {
  /** For the grey background of a screen: the chips get borders, and long labels can wrap. */
  isOnGround?: boolean;
}) {
  return (
    <View accessibilityRole="radiogroup" style={chips.group}>
      <Choices {...props} look={isOnGround ? groundChips : chips} />
    </View>
  );
}

/**
 * Chips for many choices, in one row that scrolls sideways. On phones, a tapped chip moves to the
 * start of the row.
 */
export function ChipRow<Choice extends string>({ onChoose, ...props }: ChipProps<Choice>) {
  const wide = useIsWide();
  const row = useRef<ScrollView>(null);
  const layouts = useRef(new Map<Choice, { x: number; width: number }>());
  const width = useRef(0);
  const isTouched = useRef(false);
  /** Scrolls the chosen chip into view. Does nothing after the user's first tap. */
  const showChosen = () => {
    const layout = props.chosen && layouts.current.get(props.chosen);
    if (!layout || width.current === 0 || isTouched.current) return;
    const overflow = layout.x + layout.width - width.current;
    if (overflow > 0) row.current?.scrollTo({ x: overflow, animated: false });
  };
  const choose = (choice: Choice) => {
    isTouched.current = true;
    onChoose(choice);
    const x = layouts.current.get(choice)?.x ?? 0;
    if (!wide) row.current?.scrollTo({ x: Math.max(0, x - 4) });
  };
  return (
    <ScrollView
      ref={row}
      horizontal
      accessibilityRole="radiogroup"
      showsHorizontalScrollIndicator={false}
      onLayout={({ nativeEvent }) => {
        width.current = nativeEvent.layout.width;
        showChosen();
      }}
      style={chips.row}
      contentContainerStyle={chips.rowContent}
    >
      <Choices
        {...props}
        look={chips}
        onChoose={choose}
        onPlace={(choice, { nativeEvent }) => {
          layouts.current.set(choice, nativeEvent.layout);
          showChosen();
        }}
      />
    </ScrollView>
  );
}

/** Two to five choices in one bar of equal parts, one of which can be chosen. */
export function SegmentedControl<Choice extends string>(
  props: ChoiceProps<Choice> & {
    /** For the grey background of a screen; on a card, leave it out. */
    isOnGround?: boolean;
  },
) {
  return (
    <View
      accessibilityRole="radiogroup"
      style={[segments.group, props.isOnGround && segments.onGround]}
    >
      <Choices {...props} look={segments} />
    </View>
  );
}

type ChoicesProps<Choice extends string> = ChipProps<Choice> & {
  look: Record<"choice" | "chosen", ViewStyle>;
  onPlace?: (choice: Choice, event: LayoutChangeEvent) => void;
};

function Choices<Choice extends string>(props: ChoicesProps<Choice>) {
  const { choices, labelOf, detailOf, countOf, chosen, onChoose, look, onPlace } = props;
  return choices.map((choice) => {
    const isChosen = choice === chosen;
    const detail = detailOf?.(choice);
    const count = countOf?.(choice);
    return (
      <TouchableOpacity
        key={choice}
        accessibilityRole="radio"
        aria-checked={isChosen}
        activeOpacity={0.8}
        onPress={() => onChoose(choice)}
        onLayout={(event) => onPlace?.(choice, event)}
        style={[look.choice, isChosen && look.chosen]}
      >
        <AppText weight="semibold" size={15} color={isChosen ? colors.white : colors.navy}>
          {labelOf(choice)}
        </AppText>
        {detail ? (
          <AppText size={13} color={isChosen ? colors.navyTint : colors.muted}>
            {detail}
          </AppText>
        ) : null}
        {count ? (
          <View style={[chips.count, isChosen && chips.countChosen]}>
            <AppText weight="bold" size={14} color={isChosen ? colors.navy : colors.white}>
              {count}
            </AppText>
          </View>
        ) : null}
      </TouchableOpacity>
    );
  });
}

const chips = StyleSheet.create({
  group: { flexDirection: "row", flexWrap: "wrap", gap: 8, minHeight: 44 },
  row: { flexGrow: 0 },
  rowContent: { gap: 4 },
  choice: {
    flexDirection: "row",
    gap: 5,
    minWidth: 44,
    height: 44,
    paddingHorizontal: 16,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
  },
  chosen: { backgroundColor: colors.navy },
  count: {
    alignItems: "center",
    justifyContent: "center",
    minWidth: 24,
    height: 24,
    marginRight: -6,
    paddingHorizontal: 6,
    borderRadius: radius.pill,
    backgroundColor: colors.navy,
  },
  countChosen: { backgroundColor: colors.navyTint },
});

const groundChips = StyleSheet.create({
  choice: {
    ...chips.choice,
    height: "auto",
    minHeight: 44,
    maxWidth: "100%",
    paddingVertical: 8,
    borderWidth: 1,
    borderColor: colors.stroke,
    borderRadius: 22,
    backgroundColor: colors.card,
  },
  chosen: { ...chips.chosen, borderColor: colors.navy },
});

const segments = StyleSheet.create({
  group: { flexDirection: "row", borderRadius: radius.lg, backgroundColor: colors.bg },
  onGround: { backgroundColor: colors.card },
  choice: {
    flex: 1,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.lg,
  },
  chosen: { backgroundColor: colors.navy },
});
