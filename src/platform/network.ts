import { getNetworkStateAsync } from "expo-network";

/** The device's connection. A value that the device can't tell is undefined. */
export type NetworkState = {
  isConnected?: boolean;
  isInternetReachable?: boolean;
  /** The kind of network, such as "WIFI" or "CELLULAR". */
  type?: string;
};

export const readNetworkState = (): Promise<NetworkState> => getNetworkStateAsync();
