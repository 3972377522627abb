import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { startTimer } from "@zorvy/utils";
import { useEffect, useState } from "react";
import { appStore } from "../app/AppStore.ts";

const { t } = createMessages({
  opening: {
    ru: "Открываем документ…",
    en: "Opening the document…",
    tr: "Belge açılıyor…",
    kk: "Құжат ашылуда…",
  },
});

/** In milliseconds. Most documents load faster, and text would delay them because of its font. */
const WORDS_AFTER_MS = 400;

/** The screen that is shown while the document is loading. */
export const StartingScreen = observer(() => {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => startTimer(() => setSlow(true), WORDS_AFTER_MS), []);
  return (
    <div className="zrv-starting-screen zrv-splash" role="status">
      <svg aria-hidden="true" />
      <p>{isSlow && (appStore.slowOpeningReason ?? t("opening"))}</p>
    </div>
  );
});
