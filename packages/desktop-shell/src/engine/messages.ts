import { createMessages } from "@zorvy/i18n";

/** Messages for users if the application can't open windows. */
export const { t } = createMessages({
  no_browser: {
    ru: "Установите Chromium, Google Chrome или Microsoft Edge: в нём открываются окна приложения.",
    en: "Please install Chromium, Google Chrome or Microsoft Edge: it shows the application’s windows.",
    tr: "Lütfen Chromium, Google Chrome veya Microsoft Edge yükleyin: uygulamanın pencerelerini o gösterir.",
    kk: "Chromium, Google Chrome немесе Microsoft Edge орнатыңыз: қолданба терезелері сонда ашылады.",
  },
  started_as_root: {
    ru: "Запустите приложение от имени обычного пользователя, а не root.",
    en: "Please start the application as an ordinary user, not as root.",
    tr: "Lütfen uygulamayı root olarak değil, normal bir kullanıcı olarak başlatın.",
    kk: "Қолданбаны root емес, кәдімгі пайдаланушы ретінде іске қосыңыз.",
  },
  browser_ended: {
    ru: "Программа {browser} закрылась сразу после запуска.",
    en: "{browser} closed as soon as it was started.",
    tr: "{browser} başlatılır başlatılmaz kapandı.",
    kk: "{browser} бағдарламасы іске қосылған бойда жабылды.",
  },
  no_display: {
    ru: "Нет экрана, на котором можно открыть окна.",
    en: "There is no display to show windows on.",
    tr: "Pencerelerin gösterilebileceği bir ekran yok.",
    kk: "Терезелерді көрсететін экран жоқ.",
  },
  no_virtual_display: {
    ru: "Нет ни экрана, на котором можно открыть окна, ни программы Xvfb, которая его заменит.",
    en: "There is no display to show windows on, and no Xvfb for a virtual one.",
    tr: "Pencerelerin gösterilebileceği bir ekran yok; sanal ekran için Xvfb de bulunamadı.",
    kk: "Терезелерді көрсететін экран да, оны алмастыратын Xvfb бағдарламасы да жоқ.",
  },
});
