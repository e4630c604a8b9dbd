import { useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import { ImageIcon } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";

type EntryPhotoProps = {
  uri: string;
  label: string;
  size?: number;
  /** The whole slip, instead of a square part of it. */
  isWhole?: boolean;
};

/** The photo of a slip. One that can't be shown leaves a sign in its place. */
export function EntryPhoto({ uri, label, size = 48, isWhole }: EntryPhotoProps) {
  const [failed, setFailed] = useState("");
  const box = [
    styles.box,
    isWhole ? { width: "100%" as const, height: size } : { width: size, height: size },
  ];
  if (failed === uri) {
    return (
      <View style={[box, styles.missing]}>
        <ImageIcon size={24} color={colors.faint} />
      </View>
    );
  }
  return (
    <Image
      accessibilityLabel={label}
      source={{ uri }}
      resizeMode={isWhole ? "contain" : "cover"}
      onError={() => setFailed(uri)}
      style={box}
    />
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: radius.sm, backgroundColor: colors.bg },
  missing: { alignItems: "center", justifyContent: "center" },
});
