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
import { blockLastTapPlace } from "../../ui/DoubleTapGuard";
import { isOverlayOpen } from "../../ui/Overlay";
import { PhotoCamera } from "../../ui/PhotoCamera";
import { useLang } from "../../ui/useLang";
import { type AppRoute, SIGNED_IN_ROUTES, SIGNED_OUT_ROUTES } from "./routes";
import { startRouteFor } from "./startRoute";
import { useMustOpenShift } from "./useMustOpenShift";
import { useRouteGuards } from "./useRouteGuards";

const Stack = createNativeStackNavigator<AppRoutes>();

const documentTitle = {
  formatter: (options: { title?: string } | undefined) =>
    options?.title ? `${options.title} · Tamboru` : "Tamboru",
};

type ScreenLayoutProps = { navigation: { isFocused: () => boolean }; children: ReactElement };

/** Declared outside the component: a new function on each render would render all screens again. */
const wrapScreen = ({ navigation, children }: ScreenLayoutProps) => (
  <AboveKeyboard isBehind={() => !navigation.isFocused() || isOverlayOpen()}>
    {children}
  </AboveKeyboard>
);

/**
 * The navigation of the whole app, with different screens for signed-in and signed-out devices.
 * `bound`: the device is bound to a terminal.
 */
export function GuardedStacks({ loggedIn, bound }: { loggedIn: boolean; bound: boolean }) {
  const { t } = useLang();
  const [role, setRole] = useState(getDeviceRole);
  useEffect(() => subscribeDeviceRole(setRole), []);
  useEffect(() => onSystemBack(goBack), []);
  const shiftClosed = useMustOpenShift(loggedIn, role);

  const signedOutStart = bound ? "Login" : "BranchPicker";
  const startRoute = loggedIn ? startRouteFor(role, shiftClosed) : signedOutStart;
  const stackKey = loggedIn
    ? `${role}-${shiftClosed ? "shift-closed" : "shift-ok"}`
    : `guest-${bound ? "bound" : "unbound"}`;
  // Opening a shift shows the cashier screen, and also builds a new stack. The cashier screen must
  // stay open in it.
  const initialState = useMemo(() => {
    const isSelling = loggedIn && currentRoute() === "Cashier";
    return isSelling && startRoute !== "Shift"
      ? { index: 1, routes: [{ name: startRoute }, { name: "Cashier" }] }
      : undefined;
  }, [loggedIn, startRoute]);
  const checkRoutes = useRouteGuards({ loggedIn, role, startRoute, stackKey });

  const renderRoute = ({ name, titleKey, screen }: AppRoute) => (
    <Stack.Screen key={name} name={name} component={screen} options={{ title: t(titleKey) }} />
  );

  // The key is on the container: with a key on the navigator alone, the old routes would stay.
  return (
    <NavigationContainer
      key={stackKey}
      ref={navigationRef}
      initialState={initialState}
      documentTitle={documentTitle}
      onReady={() => {
        blockLastTapPlace();
        announceNewStack();
      }}
      onStateChange={() => {
        blockLastTapPlace();
        checkRoutes();
      }}
    >
      <Stack.Navigator
        initialRouteName={startRoute}
        screenOptions={{ headerShown: false }}
        screenLayout={wrapScreen}
      >
        {(loggedIn ? SIGNED_IN_ROUTES : SIGNED_OUT_ROUTES).map(renderRoute)}
      </Stack.Navigator>
      <PhotoCamera />
    </NavigationContainer>
  );
}
