import { useEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { camera } from "../platform/camera";
import {
  dropPhotoRequest,
  getPhotoRequest,
  type PhotoRequest,
  subscribePhotoRequest,
} from "../platform/photoRequest";
import type { Picture } from "../platform/pictures.types";
import { deleteUnneededPhoto } from "../shop/photos/photoFiles";
import { AppButton } from "./Button";
import { FullWidthFoot } from "./Foot";
import { Camera } from "./icons";
import { NoticeBand } from "./NoticeBand";
import { Overlay } from "./Overlay";
import { Screen } from "./Screen";
import { colors } from "./theme";
import { useBusy } from "./useBusy";
import { useLang } from "./useLang";

/**
 * The app's own camera. It opens above the screen that requests a photo. Mount it beside the
 * screens: when it is unmounted, it drops an open request, which then never gets an answer.
 */
export function PhotoCamera() {
  const request = useSyncExternalStore(subscribePhotoRequest, getPhotoRequest);
  useEffect(() => dropPhotoRequest, []);
  return request ? <OpenCamera {...request} /> : null;
}

function OpenCamera({ answer }: PhotoRequest) {
  const { t } = useLang();
  const [takePicture, setTakePicture] = useState<(() => Promise<Picture>) | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const [busy, run] = useBusy();
  const close = () => answer(null);
  const press = () =>
    run(async () => {
      setHasFailed(false);
      // Taking a photo fails if the app goes to the background meanwhile. The user can try again.
      const photo = await takePicture?.().catch(() => null);
      if (!photo) setHasFailed(true);
      // The user may have closed the camera before the photo was ready.
      else if (!answer(photo)) void deleteUnneededPhoto(photo.uri);
    });
  return (
    <Overlay title={t("petty.camera")} onClose={close}>
      <Screen title={t("petty.camera")} onBack={close}>
        {hasFailed ? <NoticeBand isFlat tone="red" text={t("petty.photoFailed")} /> : null}
        <View style={styles.view}>
          <camera.PhotoView
            onReady={(takePhoto) => setTakePicture(() => takePhoto)}
            onFailure={() => setHasFailed(true)}
          />
        </View>
        <FullWidthFoot
          action={
            <AppButton
              size="xl"
              isOnNavy
              icon={Camera}
              title={t("expense.takePhoto")}
              disabled={!takePicture || busy}
              onPress={press}
            />
          }
        />
      </Screen>
    </Overlay>
  );
}

const styles = StyleSheet.create({ view: { flex: 1, backgroundColor: colors.navyDark } });
