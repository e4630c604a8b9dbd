import { type ReactNode, useState } from "react";
import { Pressable, type StyleProp, type ViewStyle } from "react-native";
import { DrawerMenu } from "../home/DrawerMenu";

/** How long the finger must stay down. Guests don't hold it down for so long by chance. */
const HOLD_MS = 3000;

/**
 * Opens the app's menu when its content, such as the title of the screen, is held down for three
 * seconds. It is used on screens that guests see, so nothing on the screen mentions it.
 */
export function LongPressMenu({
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
