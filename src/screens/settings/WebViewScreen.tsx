import { useCallback, useState } from "react";
import { openInBrowser } from "../../platform/openInBrowser";
import { isWebAddress } from "../../platform/webAddress";
import { WebPage } from "../../platform/webPage";
import { EmptyState } from "../../ui/EmptyState";
import { Globe } from "../../ui/icons";
import { Screen } from "../../ui/Screen";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack, useRouteParams } from "../navigation";

/**
 * Shows a web page, with a button that opens it in the browser. Only web addresses are ever opened.
 */
export function WebViewScreen() {
  const { t } = useLang();
  const { url = "", title = t("web_title") } = useRouteParams<"WebView">() ?? {};
  const [hasFailed, setHasFailed] = useState(false);
  const isPage = isWebAddress(url);
  const openBrowserInstead = useCallback(() => {
    setHasFailed(true);
    openInBrowser(url);
  }, [url]);
  return (
    <Screen
      title={title}
      onBack={goBack}
      backLabel={t("web_close").replace("‹ ", "")}
      right={
        <TextLink
          title={t("web_browser")}
          color={colors.white}
          onPress={() => {
            if (isPage) openInBrowser(url);
          }}
        />
      }
    >
      {!isPage ? (
        <EmptyState icon={Globe} title={t("web_empty")} text={t("web_empty_hint")} />
      ) : hasFailed ? (
        <EmptyState icon={Globe} title={t("web_in_browser")} text={url} />
      ) : (
        <WebPage url={url} title={title} onFail={openBrowserInstead} />
      )}
    </Screen>
  );
}
