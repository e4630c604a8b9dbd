import { type ReactNode, useState } from "react";
import { Screen } from "../../ui/Screen";
import type { ScreenHeaderProps } from "../../ui/ScreenHeader";
import { DrawerMenu } from "./DrawerMenu";

type MainScreenProps = Omit<ScreenHeaderProps, "onMenu" | "backLabel"> & { children: ReactNode };

/** The frame of a screen that stands in the drawer menu, and opens it. With a way back, it has that instead. */
export function MainScreen({ children, ...header }: MainScreenProps) {
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const openMenu = () => setIsMenuOpen(true);
  return (
    <Screen {...header} onMenu={header.onBack ? undefined : openMenu}>
      {children}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </Screen>
  );
}
