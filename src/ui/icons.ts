import CheckIcon from "lucide-react-native/icons/check";
import CircleAlertIcon from "lucide-react-native/icons/circle-alert";
import CircleCheckIcon from "lucide-react-native/icons/circle-check";
import ClockIcon from "lucide-react-native/icons/clock";
import CloudOffIcon from "lucide-react-native/icons/cloud-off";
import EyeIcon from "lucide-react-native/icons/eye";
import EyeOffIcon from "lucide-react-native/icons/eye-off";
import KeyRoundIcon from "lucide-react-native/icons/key-round";
import MapPinIcon from "lucide-react-native/icons/map-pin";
import ScrollTextIcon from "lucide-react-native/icons/scroll-text";
import SearchIcon from "lucide-react-native/icons/search";
import StoreIcon from "lucide-react-native/icons/store";
import TabletIcon from "lucide-react-native/icons/tablet";
import UserRoundIcon from "lucide-react-native/icons/user-round";
import type { ComponentType } from "react";

export type Icon = ComponentType<{ color?: string; size?: number }>;

/** The app's pictures, each from its own file: the whole set would weigh more than the app. */
export const Check: Icon = CheckIcon;
export const CircleAlert: Icon = CircleAlertIcon;
export const CircleCheck: Icon = CircleCheckIcon;
export const Clock: Icon = ClockIcon;
export const CloudOff: Icon = CloudOffIcon;
export const Eye: Icon = EyeIcon;
export const EyeOff: Icon = EyeOffIcon;
export const KeyRound: Icon = KeyRoundIcon;
export const MapPin: Icon = MapPinIcon;
export const ScrollText: Icon = ScrollTextIcon;
export const Search: Icon = SearchIcon;
export const Store: Icon = StoreIcon;
export const Tablet: Icon = TabletIcon;
export const UserRound: Icon = UserRoundIcon;
