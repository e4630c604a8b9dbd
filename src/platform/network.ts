import { getNetworkStateAsync } from "expo-network";

/** The device's connection. A value that the device can't tell is undefined. */
export type NetworkState = {
  isConnected?: boolean;
  isInternetReachable?: boolean;
  /** Such as "WIFI" or "CELLULAR". */
  type?: string;
};

export const readNetworkState = (): Promise<NetworkState> => getNetworkStateAsync();
