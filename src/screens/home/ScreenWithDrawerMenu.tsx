import { type ReactNode, useState, useSyncExternalStore } from "react";
import { areOrdersUnseen, subscribeUnseenOrders } from "../../shop/onlineOrders/unseenOrders";
import { Screen } from "../../ui/Screen";
import type { ScreenHeaderProps } from "../../ui/ScreenHeader";
import { DrawerMenu } from "./DrawerMenu";

type ScreenWithDrawerMenuProps = Omit<ScreenHeaderProps, "onMenu" | "hasNews" | "backLabel"> & {
  children: ReactNode;
};

/**
 * A screen whose header has a button that opens the drawer menu. If `onBack` is set, the header has
 * a Back button instead.
 */
export function ScreenWithDrawerMenu({ children, ...header }: ScreenWithDrawerMenuProps) {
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
