import { Platform } from "react-native";

export const platformName: string = Platform.OS;
