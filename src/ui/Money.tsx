import { useState } from "react";
import { type StyleProp, type TextProps, View, type ViewStyle } from "react-native";
import { AppText, type AppTextProps } from "./AppText";
import { rp } from "./theme";

type MoneyTextProps = TextProps & Pick<AppTextProps, "weight" | "size" | "color">;

const CURRENCY = /(Rp |A\$)/;

export const hasAmount = (text: string): boolean => CURRENCY.test(text);

/** A line with amounts in it, whose currency signs stand back behind the figures. */
export function MoneyText({ text, size = 14, ...rest }: MoneyTextProps & { text: string }) {
  return (
    <AppText size={size} {...rest}>
      {text.split(CURRENCY).map((part, index) =>
        index % 2 === 0 ? (
          part
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other name
          <AppText key={index} size={size * 0.82} color={rest.color}>
            {part.replace(" ", "\u00a0")}
          </AppText>
        ),
      )}
    </AppText>
  );
}

/** The width of a bold character, by the size of its text. */
const CHARACTER = 0.49;

/**
 * Makes a line of bold text no larger than is sure to fit. Such a text doesn't grow with the system's text size,
 * or it would leave its place again.
 */
export const fitText = (text: string, size: number, room: number, character = CHARACTER) => ({
  size: Math.min(size, Math.floor(room / (text.length * character))),
  allowFontScaling: false,
});

type FittedMoneyProps = Omit<MoneyTextProps, "style"> & {
  text: string;
  size: number;
  style?: StyleProp<ViewStyle>;
};

/** One line in the middle of its place, and no larger than fits there: browsers would cut it off. */
export function FittedMoney({ text, size, style, ...rest }: FittedMoneyProps) {
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY);
  return (
    <View onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)} style={style}>
      <MoneyText
        {...rest}
        {...fitText(text, size, room)}
        text={text}
        numberOfLines={1}
        style={{ textAlign: "center" }}
      />
    </View>
  );
}

/** An amount in the branch's currency. */
export function Money({ amount, ...rest }: MoneyTextProps & { amount: number }) {
  return <MoneyText text={rp(amount)} {...rest} />;
}
