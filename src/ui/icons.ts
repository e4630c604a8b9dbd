import MapPinIcon from "lucide-react-native/icons/map-pin";
import SearchIcon from "lucide-react-native/icons/search";
import type { ComponentType } from "react";

type Icon = ComponentType<{ color?: string; size?: number }>;

/** The app's pictures, each from its own file: the whole set would weigh more than the app. */
export const MapPin: Icon = MapPinIcon;
export const Search: Icon = SearchIcon;
