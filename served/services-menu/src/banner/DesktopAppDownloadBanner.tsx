/*
 * Renders the campaign banner as an alert with translated texts, a picture and a download button.
 * The button's address is built from the site in the application's settings, and a click opens it
 * in a new tab. Closing is passed to the store, which decides about visibility, so the component
 * keeps no state of its own.
 */
import { Alert } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { appSettings } from "@zorvy/session-editor";
import { openPage, parseWebUrl } from "../addresses/parseWebUrl.ts";
import { desktopAppBannerStore } from "./DesktopAppBannerStore.ts";
import { Illustration } from "./Illustration.tsx";
import "./DesktopAppDownloadBanner.css";

const { t } = createMessages({
  title: {
    ru: "Сейчас онлайн-сервисы Lumoko Tandem могут работать нестабильно",
    en: "Lumoko Tandem online services may be experiencing issues",
    tr: "Lumoko Tandem çevrimiçi hizmetlerinde sorun yaşanabilir",
    kk: "Lumoko Tandem онлайн қызметтері тұрақсыз жұмыс істеуі мүмкін",
  },
  subtitle: {
    ru: "Создавайте и редактируйте файлы в приложении для компьютера",
    en: "Create and edit files in the desktop application",
    tr: "Dosyaları masaüstü uygulamasında oluşturun ve düzenleyin",
    kk: "Файлдарды компьютерге арналған қолданбада жасап, өңдеңіз",
  },
  download: { ru: "Скачать приложение", en: "Download app", tr: "Uygulamayı indir", kk: "Қолданбаны жүктеп алу" },
  close: { ru: "Закрыть уведомление", en: "Close notification", tr: "Bildirimi kapat", kk: "Хабарландыруды жабу" },
});

/** A banner that offers the desktop application because the web version may become unavailable. */
export function DesktopAppDownloadBanner({ borderPosition = "bottom" }: { borderPosition?: "top" | "bottom" }) {
  // The configured site can be missing or unusable as a link. The address is then undefined and
  // the alert gets an empty list of actions, so the banner still shows its message, but without a
  // button.
  const address = downloadAddress(appSettings().services?.desktopAppUrl);
  const download = {
    text: t("download"),
    view: "brand",
    iconLeft: "download",
    // The assertion holds because this action is passed to the alert only when `address` is set.
    onClick: () => openPage(address!),
  } as const;
  return (
    <Alert
      isBanner
      className="zrv-desktop-banner"
      data-border={borderPosition}
      tone="info"
      picture={<Illustration />}
      title={t("title")}
      subtitle={t("subtitle")}
      actions={address ? [download] : []}
      onClose={() => desktopAppBannerStore.close()}
      closeLabel={t("close")}
      testId="desktop-app-download-banner"
    />
  );
}

/** The path is the same on all sites. The parameter identifies the banner as the source of visitors. */
function downloadAddress(site: unknown): string | undefined {
  const address = parseWebUrl(site);
  if (!address) return undefined;
  const url = new URL("/scrivo/desktop/", address);
  url.searchParams.set("from", "lumoko_scrivo_editor_loyality");
  return url.href;
}
