/*
 * Holds the texts of the update notices in four languages and exports the function that looks them
 * up by key. The notices choose between pairs of keys: a critical update uses `critical_update`
 * and `critical_update_install` in place of `ready` and `install`, while `restart` explains both
 * the banner and the blocking dialog.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `{version}` is filled from the second argument, as in `t("restart", { version })`. Keep the
 * placeholder in every translation of a text, or that language no longer names the version. Its
 * position is free: Turkish starts `installing` with it, while English has it at the end. A
 * renamed key must also be changed where the notices ask for it.
 */
export const { t } = createMessages({
  ready: {
    ru: "Готово обновление.",
    en: "An update is ready.",
    tr: "Güncelleme hazır.",
    kk: "Жаңарту дайын.",
  },
  restart: {
    ru: "Приложение закроет документы, обновится до версии {version} и откроется снова",
    en: "The application will close the documents, update to version {version} and open again",
    tr: "Uygulama belgeleri kapatacak, {version} sürümüne güncellenecek ve yeniden açılacak",
    kk: "Қолданба құжаттарды жауып, {version} нұсқасына жаңартылып, қайта ашылады",
  },
  install: { ru: "Обновить", en: "Update", tr: "Güncelle", kk: "Жаңарту" },
  later: { ru: "Позже", en: "Later", tr: "Daha sonra", kk: "Кейінірек" },
  critical_update: {
    ru: "Это важное обновление.",
    en: "This is an important update.",
    tr: "Bu önemli bir güncelleme.",
    kk: "Бұл маңызды жаңарту.",
  },
  critical_update_install: {
    ru: "Обновить сейчас",
    en: "Update now",
    tr: "Şimdi güncelle",
    kk: "Қазір жаңарту",
  },
  required_title: {
    ru: "Чтобы продолжить, обновите приложение",
    en: "Update the application to continue",
    tr: "Devam etmek için uygulamayı güncelleyin",
    kk: "Жалғастыру үшін қолданбаны жаңартыңыз",
  },
  installing: {
    ru: "Обновляемся до версии {version}…",
    en: "Updating to version {version}…",
    tr: "{version} sürümüne güncelleniyor…",
    kk: "{version} нұсқасына жаңартылуда…",
  },
  installing_hint: {
    ru: "Приложение закроется и скоро откроется снова",
    en: "The application will close and soon open again",
    tr: "Uygulama kapanacak ve kısa süre sonra yeniden açılacak",
    kk: "Қолданба жабылып, көп ұзамай қайта ашылады",
  },
  installed: {
    ru: "Приложение обновилось до версии {version}",
    en: "The application was updated to version {version}",
    tr: "Uygulama {version} sürümüne güncellendi",
    kk: "Қолданба {version} нұсқасына жаңартылды",
  },
  failed_title: {
    ru: "Обновить приложение не удалось",
    en: "The application couldn’t be updated",
    tr: "Uygulama güncellenemedi",
    kk: "Қолданбаны жаңарту мүмкін болмады",
  },
  failed: {
    ru: "Можно работать дальше, ничего не изменилось",
    en: "You can keep working: nothing has changed",
    tr: "Çalışmaya devam edebilirsiniz, hiçbir şey değişmedi",
    kk: "Жұмысты жалғастыра беруге болады, ештеңе өзгерген жоқ",
  },
});
