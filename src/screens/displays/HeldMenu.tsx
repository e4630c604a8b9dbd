import { type ReactNode, useState } from "react";
import { Pressable, type StyleProp, type ViewStyle } from "react-native";
import { DrawerMenu } from "../home/DrawerMenu";

/** Long enough that no guest finds it by chance. */
const HOLD_MS = 3000;

/**
 * The shop's name on a screen that guests see: whoever holds it gets to the menu, and so to the way out.
 * Nothing tells of it.
 */
export function HeldMenu({
  children,
  style,
}: {
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  return (
    <>
      <Pressable
        accessible={false}
        delayLongPress={HOLD_MS}
        onLongPress={() => setIsMenuOpen(true)}
        style={style}
      >
        {children}
      </Pressable>
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </>
  );
}
