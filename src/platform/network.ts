import { getNetworkStateAsync } from "expo-network";

/** The device's connection. A missing value is unknown. */
export type NetworkState = {
  isConnected?: boolean;
  isInternetReachable?: boolean;
  /**
   * The kind of network, such as "WIFI" or "CELLULAR". A browser can't tell it: there it is
   * "UNKNOWN", or "NONE" without a connection.
   */
  type?: string;
};

export const readNetworkState = (): Promise<NetworkState> => getNetworkStateAsync();
