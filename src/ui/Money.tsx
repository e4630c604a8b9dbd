import type { TextProps } from "react-native";
import { AppText, type AppTextProps } from "./AppText";
import { rp } from "./theme";

type MoneyTextProps = TextProps & Pick<AppTextProps, "weight" | "size" | "color">;

/** A line with amounts in it, whose currency signs stand back behind the figures. */
export function MoneyText({ text, size = 14, ...rest }: MoneyTextProps & { text: string }) {
  return (
    <AppText size={size} {...rest}>
      {text.split(/(Rp |A\$)/).map((part, index) =>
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

/** An amount in the branch's currency. */
export function Money({ amount, ...rest }: MoneyTextProps & { amount: number }) {
  return <MoneyText text={rp(amount)} {...rest} />;
}
