/**
 * React Native's scrolling views, for all screens. While the keyboard is open, a tap on a button in
 * them counts at once. In React Native's own, the first tap would only hide the keyboard.
 */

import type { Ref } from "react";
import {
  type FlatListProps,
  FlatList as NativeFlatList,
  ScrollView as NativeScrollView,
  type ScrollViewProps,
} from "react-native";

export type ScrollView = NativeScrollView;

export function ScrollView(props: ScrollViewProps & { ref?: Ref<NativeScrollView> }) {
  return <NativeScrollView keyboardShouldPersistTaps="handled" {...props} />;
}

export type FlatList<Item> = NativeFlatList<Item>;

export function FlatList<Item>(props: FlatListProps<Item> & { ref?: Ref<NativeFlatList<Item>> }) {
  return <NativeFlatList keyboardShouldPersistTaps="handled" {...props} />;
}
