import { getNetworkStateAsync } from "expo-network";

/** What the device knows of its connection. A part that it can't tell is undefined. */
export type NetworkState = {
  isConnected?: boolean;
  isInternetReachable?: boolean;
  /** "WIFI", "CELLULAR"… */
  type?: string;
};

export const readNetworkState = (): Promise<NetworkState> => getNetworkStateAsync();
