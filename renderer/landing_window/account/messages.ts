/*
 * Holds the wording of the account pages in four languages and turns the reason of a failed
 * sign-in into a title and a description. A reason travels in two steps: a table maps it to the
 * key of a description, and that key then decides which title goes with it. Reasons that the table
 * doesn't list still end in a general text, so the failure card has something to say for each of
 * them.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Every entry has the same four languages, so a new one needs `ru`, `en`, `tr` and `kk`. The keys
 * that begin with `error_` are descriptions for the failure card and are reached through the table
 * below rather than named by a component; their titles are `auth_error_title` and
 * `idora_unavailable`. The `sign_out_failed` pair is shown as a toast when the application answers
 * a sign-out with an error.
 */
export const { t: accountText } = createMessages({
  intro_title: {
    ru: "Войдите в аккаунт",
    en: "Sign in to your account",
    tr: "Hesabınızda oturum açın",
    kk: "Аккаунтыңызға кіріңіз",
  },
  intro_description: {
    ru: "Комментарии и изменения в документах будут подписаны вашим именем.",
    en: "Your comments and changes in documents will carry your name.",
    tr: "Belgelerdeki yorumlarınız ve değişiklikleriniz adınızı taşır.",
    kk: "Құжаттардағы пікірлеріңіз бен түзетулеріңізге атыңыз жазылады.",
  },
  sign_in: { ru: "Войти", en: "Sign in", tr: "Oturum aç", kk: "Кіру" },
  sign_out: { ru: "Выйти", en: "Sign out", tr: "Oturumu kapat", kk: "Шығу" },
  skip: {
    ru: "Продолжить без входа",
    en: "Continue without signing in",
    tr: "Oturum açmadan devam et",
    kk: "Кірмей жалғастыру",
  },
  footer: {
    ru: "Открывать, менять и сохранять файлы можно и без аккаунта.",
    en: "You can open, edit and save files without an account too.",
    tr: "Dosyaları hesap olmadan da açabilir, düzenleyebilir ve kaydedebilirsiniz.",
    kk: "Файлдарды аккаунтсыз да ашуға, өзгертуге және сақтауға болады.",
  },
  profile_menu: { ru: "Ваш аккаунт", en: "Your account", tr: "Hesabınız", kk: "Аккаунтыңыз" },
  account_failed: {
    ru: "Загрузить аккаунт ещё раз",
    en: "Reload account",
    tr: "Hesabı yeniden yükle",
    kk: "Аккаунтты қайта жүктеу",
  },
  auth_close: { ru: "Закрыть вход", en: "Close sign-in", tr: "Oturum açmayı kapat", kk: "Кіруді жабу" },
  auth_loading: {
    ru: "Открываем страницу входа…",
    en: "Opening the sign-in page…",
    tr: "Oturum açma sayfası açılıyor…",
    kk: "Кіру беті ашылуда…",
  },
  auth_exchanging: {
    ru: "Завершаем вход…",
    en: "Finishing the sign-in…",
    tr: "Oturum açma tamamlanıyor…",
    kk: "Кіру аяқталуда…",
  },
  auth_window_title: {
    ru: "Продолжите в окне входа",
    en: "Continue in the sign-in window",
    tr: "Oturum açma penceresinde devam edin",
    kk: "Кіру терезесінде жалғастырыңыз",
  },
  auth_window_description: {
    ru: "Оно открылось поверх этого. Если его не видно, поищите среди других окон.",
    en: "It has opened over this one. If you can’t see it, look among your other windows.",
    tr: "Bu pencerenin üzerinde açıldı. Görünmüyorsa diğer pencerelerin arasına bakın.",
    kk: "Ол осы терезенің үстінде ашылды. Көрінбесе, басқа терезелердің арасынан іздеңіз.",
  },
  auth_browser_title: {
    ru: "Продолжите в браузере",
    en: "Continue in your browser",
    tr: "Tarayıcınızda devam edin",
    kk: "Браузерде жалғастырыңыз",
  },
  auth_browser_description: {
    ru: "Страница входа вашей организации открылась там. После входа вы вернётесь сюда.",
    en: "Your organisation’s sign-in page has opened there. It will bring you back here.",
    tr: "Kuruluşunuzun oturum açma sayfası orada açıldı. Sonra buraya döneceksiniz.",
    kk: "Ұйымыңыздың кіру беті сонда ашылды. Кіргеннен кейін осында ораласыз.",
  },
  auth_browser_cancel: {
    ru: "Отменить вход",
    en: "Cancel sign-in",
    tr: "Oturum açmayı iptal et",
    kk: "Кіруді тоқтату",
  },
  sign_out_failed: {
    ru: "Вы вышли только до следующего запуска",
    en: "You’re signed out only until the next start",
    tr: "Oturumunuz yalnızca bir sonraki açılışa kadar kapalı",
    kk: "Аккаунттан тек келесі іске қосуға дейін шықтыңыз",
  },
  sign_out_failed_description: {
    ru: "Удалить данные входа с этого компьютера не удалось. Войдите и выйдите ещё раз.",
    en: "The sign-in couldn’t be removed from this computer. Sign in and out once more.",
    tr: "Oturum bilgileri bu bilgisayardan silinemedi. Yeniden oturum açıp kapatın.",
    kk: "Кіру деректерін осы компьютерден жою мүмкін болмады. Қайта кіріп, тағы бір рет шығыңыз.",
  },
  auth_error_title: {
    ru: "Не удалось войти",
    en: "Couldn’t sign in",
    tr: "Oturum açılamadı",
    kk: "Кіру мүмкін болмады",
  },
  idora_unavailable: {
    ru: "Служба входа недоступна",
    en: "The sign-in service is unavailable",
    tr: "Oturum açma hizmetine ulaşılamıyor",
    kk: "Кіру қызметі қолжетімсіз",
  },
  auth_retry: { ru: "Попробовать снова", en: "Try again", tr: "Yeniden dene", kk: "Қайта көру" },
  auth_back: { ru: "Назад", en: "Back", tr: "Geri", kk: "Артқа" },
  error_network: {
    ru: "Проверьте подключение к интернету и попробуйте снова.",
    en: "Check your internet connection and try again.",
    tr: "İnternet bağlantınızı denetleyip yeniden deneyin.",
    kk: "Интернет байланысын тексеріп, қайта көріңіз.",
  },
  error_storage: {
    ru: "Не удалось сохранить вход на этом компьютере. Проверьте, есть ли на диске место.",
    en: "The sign-in couldn’t be saved on this computer. Check whether there is free disk space.",
    tr: "Oturum bu bilgisayarda saklanamadı. Diskte yer olup olmadığını denetleyin.",
    kk: "Кіру осы компьютерде сақталмады. Дискіде орын бар-жоғын тексеріңіз.",
  },
  error_browser: {
    ru: "Браузер не открылся. Проверьте, какой браузер выбран в системе.",
    en: "Your browser didn’t open. Check which browser the system uses.",
    tr: "Tarayıcınız açılmadı. Sistemin hangi tarayıcıyı kullandığını denetleyin.",
    kk: "Браузер ашылмады. Жүйеде қай браузер таңдалғанын тексеріңіз.",
  },
  error_navigation: {
    ru: "Страница входа вела на посторонний сайт, поэтому мы её закрыли.",
    en: "The sign-in page led to an unrelated site, so it was closed.",
    tr: "Oturum açma sayfası ilgisiz bir siteye yönlendirdiği için kapatıldı.",
    kk: "Кіру беті бөтен сайтқа апарғандықтан жабылды.",
  },
  error_expired: {
    ru: "Время входа истекло. Войдите ещё раз.",
    en: "The sign-in has expired. Please sign in again.",
    tr: "Oturumun süresi doldu. Lütfen yeniden oturum açın.",
    kk: "Кіру мерзімі өтіп кетті. Қайта кіріңіз.",
  },
  error_other: {
    ru: "Служба входа ответила не так, как ожидалось. Попробуйте снова чуть позже.",
    en: "The sign-in service gave an unexpected answer. Try again a little later.",
    tr: "Oturum açma hizmeti beklenmedik bir yanıt verdi. Biraz sonra yeniden deneyin.",
    kk: "Кіру қызметі күтпеген жауап берді. Сәл кейінірек қайта көріңіз.",
  },
});

/**
 * Taken from the parameter of `accountText`, so that the table can only name what this function
 * accepts. It isn't narrowed to the error texts: a key such as `skip` would pass the type check as
 * well.
 */
type FailureText = Parameters<typeof accountText>[0];

/**
 * Maps reasons to descriptions. The keys are plain strings because the store keeps a failure as a
 * string, so the compiler doesn't notice a misspelt or renamed reason; it would silently get the
 * general text. Several reasons may share a description when the user's next step is the same:
 * both `storage-unavailable` and `storage-tampered` lead to the advice about disk space. There is
 * no entry for `cancelled`, an answer that `signIn` doesn't store as a failure.
 */
const FAILURES: Readonly<Record<string, FailureText>> = {
  "network-unavailable": "error_network",
  "idora-load-failed": "error_network",
  "storage-unavailable": "error_storage",
  "storage-tampered": "error_storage",
  "browser-open-failed": "error_browser",
  "navigation-blocked": "error_navigation",
  "token-expired": "error_expired",
};

/** Returns the texts that explain why a sign-in has failed. */
export function failureTexts(failure: string) {
  // The fallback covers reasons without an entry, whatever their wording, so the raw reason is
  // never shown to the user. For example, `token-expired` gives `error_expired`, while an unlisted
  // reason gives `error_other`.
  const text = FAILURES[failure] ?? "error_other";
  // The title depends on the chosen description and not on the reason itself, so a new reason
  // mapped to `error_network` gets the matching title without a change here. For example,
  // `idora-load-failed` becomes `error_network` and is titled `idora_unavailable`, while
  // `browser-open-failed` becomes `error_browser` and is titled `auth_error_title`. The property
  // names must stay those of the account card, because `FailureCard` spreads this object into its
  // props.
  return {
    title: accountText(text === "error_network" ? "idora_unavailable" : "auth_error_title"),
    description: accountText(text),
  };
}
