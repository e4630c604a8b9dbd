import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, render, screen } from "@testing-library/react-native";
import { localDayOf } from "../base/time/days";
import { setAppActive } from "../platform/appState.unit";
import { AppText } from "./AppText";
import { useFreshData } from "./useFreshData";

const Stack = createNativeStackNavigator();
let salesByDay: Record<string, number>;
const load = async () => salesByDay[localDayOf(new Date())] ?? 0;
const TodaySales = () => <AppText>{`Rp ${useFreshData(load).data}`}</AppText>;

test("an open screen shows the new day's figures after midnight, and current ones when the app returns to the front", async () => {
  jest.useFakeTimers({ now: new Date(2026, 11, 23, 23, 58) });
  salesByDay = { "2026-12-23": 500, "2026-12-24": 0 };
  render(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Today" component={TodaySales} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  screen.getByText("Rp 500");
  await act(() => jest.advanceTimersByTimeAsync(120_000));
  screen.getByText("Rp 0");
  salesByDay["2026-12-24"] = 70;
  await act(async () => {
    setAppActive(false);
    setAppActive(true);
  });
  screen.getByText("Rp 70");
});
