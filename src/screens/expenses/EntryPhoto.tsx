import { useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import { ImageIcon } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";

type EntryPhotoProps = {
  uri: string;
  label: string;
  size?: number;
  /** Whether the whole photo is shown. Otherwise it is cut to a square. */
  isWhole?: boolean;
};

/** The photo of an expense's slip. If it can't be loaded, an icon is shown instead. */
export function EntryPhoto({ uri, label, size = 48, isWhole }: EntryPhotoProps) {
  const [failedUri, setFailedUri] = useState("");
  const boxStyle = [
    styles.box,
    isWhole ? { width: "100%" as const, height: size } : { width: size, height: size },
  ];
  if (failedUri === uri) {
    return (
      <View style={[boxStyle, styles.missing]}>
        <ImageIcon size={24} color={colors.faint} />
      </View>
    );
  }
  return (
    <Image
      accessibilityLabel={label}
      source={{ uri }}
      resizeMode={isWhole ? "contain" : "cover"}
      onError={() => setFailedUri(uri)}
      style={boxStyle}
    />
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: radius.sm, backgroundColor: colors.bg },
  missing: { alignItems: "center", justifyContent: "center" },
});
