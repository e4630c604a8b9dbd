import { useState } from "react";
import { type StyleProp, type TextProps, View, type ViewStyle } from "react-native";
import { AppText, type AppTextProps } from "./AppText";
import { rp } from "./theme";

type MoneyTextProps = TextProps & Pick<AppTextProps, "weight" | "size" | "color">;

const CURRENCY_SIGN = /(Rp |A\$)/;

/** Whether the text contains a currency sign ("Rp " or "A$"). */
export const containsCurrency = (text: string): boolean => CURRENCY_SIGN.test(text);

/** A text with amounts. Their currency signs are shown smaller than the digits. */
export function MoneyText({ text, size = 14, ...rest }: MoneyTextProps & { text: string }) {
  return (
    <AppText size={size} {...rest}>
      {text.split(CURRENCY_SIGN).map((part, index) =>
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

/** The average width of a bold character, as a part of its font size. */
const CHARACTER_WIDTH = 0.49;

/**
 * Returns text properties with which one line of bold text fits into `room`: a font size of at most
 * `size`, and no enlargement by the system's text size. `character`: the average width of a
 * character, as a part of the font size.
 */
export const fitText = (text: string, size: number, room: number, character = CHARACTER_WIDTH) => ({
  size: Math.min(size, Math.floor(room / (text.length * character))),
  allowFontScaling: false,
});

type FittedMoneyProps = Omit<MoneyTextProps, "style"> & {
  text: string;
  size: number;
  style?: StyleProp<ViewStyle>;
};

/** One centred line that is shrunk until it fits. Browsers would cut it off otherwise. */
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

export function Money({ amount, ...rest }: MoneyTextProps & { amount: number }) {
  return <MoneyText text={rp(amount)} {...rest} />;
}
