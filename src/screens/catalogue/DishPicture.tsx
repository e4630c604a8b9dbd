import { useEffect, useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import {
  isCatalogImageReady,
  noteCatalogImageError,
  prefetchCatalogImage,
} from "../../shop/menu/catalogueImages";
import { CloudOff, Utensils } from "../../ui/icons";
import { colors, radius } from "../../ui/theme";
import { whenLoaded } from "../../ui/whenLoaded";
import type { ImageState } from "./useManagedMenu";

type DishPictureProps = {
  address: string;
  state: ImageState;
  /** Called if the picture can't be downloaded or shown. */
  onMissing: () => void;
};

/**
 * A dish's picture. It is downloaded when it is first shown. Without a picture, an icon is in its
 * place.
 */
export function DishPicture({ address, state, onMissing }: DishPictureProps) {
  const [, setReady] = useState("");
  const isDownloadNeeded = state === "ok" && !isCatalogImageReady(address);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one question for each address
  useEffect(() => {
    if (!isDownloadNeeded) return;
    return whenLoaded(prefetchCatalogImage(address), (hasLoaded) => {
      if (hasLoaded) setReady(address);
      else onMissing();
    });
  }, [address, isDownloadNeeded]);
  const Sign = state === "ok" ? Utensils : CloudOff;
  return (
    <View style={styles.frame}>
      {state === "ok" && !isDownloadNeeded ? (
        <Image
          source={{ uri: address }}
          // Without this, Android keeps each picture in memory at its full size.
          resizeMethod="resize"
          onError={() => {
            noteCatalogImageError(address);
            onMissing();
          }}
          style={styles.picture}
        />
      ) : (
        <Sign size={24} color={colors.faint} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: {
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
    width: 72,
    height: 72,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  picture: { width: "100%", height: "100%" },
});
