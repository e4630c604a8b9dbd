import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { type ReactElement, useEffect, useMemo, useState } from "react";
import { onSystemBack } from "../../platform/systemBack";
import {
  type AppRoutes,
  announceNewStack,
  currentRoute,
  goBack,
  navigationRef,
} from "../../screens/navigation";
import { getDeviceRole, subscribeDeviceRole } from "../../session/device/deviceRole";
import { AboveKeyboard } from "../../ui/AboveKeyboard";
import { isOverlayOpen } from "../../ui/Overlay";
import { PhotoCamera } from "../../ui/PhotoCamera";
import { coverLastTap } from "../../ui/TapCover";
import { useLang } from "../../ui/useLang";
import { type AppRoute, GUEST_ROUTES, SIGNED_IN_ROUTES } from "./routes";
import { startRouteFor } from "./startRoute";
import { useRouteGuards } from "./useRouteGuards";
import { useShiftClosed } from "./useShiftClosed";

const Stack = createNativeStackNavigator<AppRoutes>();

const documentTitle = {
  formatter: (options: { title?: string } | undefined) =>
    options?.title ? `${options.title} · Tamboru` : "Tamboru",
};

type ScreenLayoutProps = { navigation: { isFocused: () => boolean }; children: ReactElement };

/** Stands out here because a function that is created with each rendering would render all screens anew. */
const layOut = ({ navigation, children }: ScreenLayoutProps) => (
  <AboveKeyboard isBehind={() => !navigation.isFocused() || isOverlayOpen()}>
    {children}
  </AboveKeyboard>
);

/** The navigation of the whole app: one stack for guests, one for signed-in staff. */
export function GuardedStacks({ loggedIn, bound }: { loggedIn: boolean; bound: boolean }) {
  const { t } = useLang();
  const [role, setRole] = useState(getDeviceRole);
  useEffect(() => subscribeDeviceRole(setRole), []);
  useEffect(() => onSystemBack(goBack), []);
  const shiftClosed = useShiftClosed(loggedIn, role);

  const guestStart = bound ? "Login" : "BranchPicker";
  const startRoute = loggedIn ? startRouteFor(role, shiftClosed) : guestStart;
  const stackKey = loggedIn
    ? `${role}-${shiftClosed ? "shift-closed" : "shift-ok"}`
    : `guest-${bound ? "bound" : "unbound"}`;
  // Whoever has just opened the shift is at the cashier already, and stays there.
  const initialState = useMemo(() => {
    const isSelling = loggedIn && currentRoute() === "Cashier";
    return isSelling && startRoute !== "Shift"
      ? { index: 1, routes: [{ name: startRoute }, { name: "Cashier" }] }
      : undefined;
  }, [loggedIn, startRoute]);
  const checkMove = useRouteGuards({ loggedIn, role, startRoute, stackKey });

  const renderRoute = ({ name, titleKey, screen }: AppRoute) => (
    <Stack.Screen key={name} name={name} component={screen} options={{ title: t(titleKey) }} />
  );

  // The key stands on the container: on the navigator alone it would keep the old routes.
  return (
    <NavigationContainer
      key={stackKey}
      ref={navigationRef}
      initialState={initialState}
      documentTitle={documentTitle}
      onReady={() => {
        coverLastTap();
        announceNewStack();
      }}
      onStateChange={() => {
        coverLastTap();
        checkMove();
      }}
    >
      <Stack.Navigator
        initialRouteName={startRoute}
        screenOptions={{ headerShown: false }}
        screenLayout={layOut}
      >
        {(loggedIn ? SIGNED_IN_ROUTES : GUEST_ROUTES).map(renderRoute)}
      </Stack.Navigator>
      <PhotoCamera />
    </NavigationContainer>
  );
}
