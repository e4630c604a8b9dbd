import { HankenGrotesk_400Regular } from "@expo-google-fonts/hanken-grotesk/400Regular";
import { HankenGrotesk_500Medium } from "@expo-google-fonts/hanken-grotesk/500Medium";
import { HankenGrotesk_600SemiBold } from "@expo-google-fonts/hanken-grotesk/600SemiBold";
import { HankenGrotesk_700Bold } from "@expo-google-fonts/hanken-grotesk/700Bold";
import { useFonts } from "expo-font";
import { fonts } from "../ui/theme";

const faces = {
  [fonts.regular]: HankenGrotesk_400Regular,
  [fonts.medium]: HankenGrotesk_500Medium,
  [fonts.semibold]: HankenGrotesk_600SemiBold,
  [fonts.bold]: HankenGrotesk_700Bold,
};

/**
 * Loads the app's fonts. Returns true once they are loaded, or if loading has failed: the app then
 * uses the system's font.
 */
export function useAppFontsReady(): boolean {
  const [loaded, error] = useFonts(faces);
  return loaded || error !== null;
}
