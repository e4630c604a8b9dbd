import { type ReactNode, useState, useSyncExternalStore } from "react";
import { areOrdersUnseen, subscribeUnseenOrders } from "../../shop/onlineOrders/unseenOrders";
import { Screen } from "../../ui/Screen";
import type { ScreenHeaderProps } from "../../ui/ScreenHeader";
import { DrawerMenu } from "./DrawerMenu";

type MainScreenProps = Omit<ScreenHeaderProps, "onMenu" | "hasNews" | "backLabel"> & {
  children: ReactNode;
};

/** The frame of a screen that stands in the drawer menu, and opens it. With a way back, it has that instead. */
export function MainScreen({ children, ...header }: MainScreenProps) {
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const hasNews = useSyncExternalStore(subscribeUnseenOrders, areOrdersUnseen);
  const openMenu = () => setIsMenuOpen(true);
  return (
    <Screen {...header} hasNews={hasNews} onMenu={header.onBack ? undefined : openMenu}>
      {children}
      <DrawerMenu visible={isMenuOpen} onClose={() => setIsMenuOpen(false)} />
    </Screen>
  );
}
