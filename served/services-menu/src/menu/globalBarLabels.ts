/*
 * Holds the texts of the menu and finds them by language and key. `texts` is written as a table
 * with a row per key and a column per language; when the module loads, it is turned into an object
 * per language in which every text is a function. `globalBarLabel` reads that object and is the
 * checked way in for keys that are plain strings, while `translateLabel` takes only known keys and
 * uses the current locale. The nested names in `globalBarLabels` are part of its shape, so whoever
 * reads it directly depends on them.
 */
import { getLocale } from "@zorvy/i18n";
import { assert } from "@zorvy/utils";
import { getLabelRules, type LabelValues } from "./getLabelRules.ts";

/** More languages than the editors have, because the menu is also used by other web pages. */
const LANGUAGES = ["ru", "en", "tr", "kk", "be", "uk", "uz"] as const;

/**
 * All four forms are needed, because `testPlural` converts the chosen one with `String`, which
 * would turn a missing form into the text "undefined". Nothing here replaces `%1` with the number.
 */
const pieces = { one: "%1 штука", some: "%1 штуки", many: "%1 штук", none: "" };
const turkishPieces = { one: "%1 piece", some: "", many: "", none: "" };

/**
 * The forms are spread last, so they override any of the same name in `values`; only the count
 * matters. In Russian, 22 ends in 2 and is above 20, which gives "%1 штуки"; 12 is within 10 to 20
 * and gives "%1 штук"; 0 gives the empty `none`.
 */
const testPlural = (language: string) => (values: LabelValues) =>
  String(getLabelRules(language).plural_adv({ ...values, ...(language === "tr" ? turkishPieces : pieces) }));

/** The titles of the services and other texts of the menu, in the order of `LANGUAGES`. */
const texts = {
  account: ["Аккаунт", "Account", "Kullanıcı hesabı", "Аккаунт", "Акаўнт", "Акаунт", "Akkaunt"],
  adminka: [
    "Управление организацией",
    "Manage organizations",
    "Kurum yönetimi",
    "Ұйымды басқару",
    "Кіраванне арганізацыяй",
    "Керування організацією",
    "Tashkilotni boshqarish",
  ],
  adminkaShort: ["Управление", "Manage", "Yönetim", "Басқару", "Кіраванне", "Керування", "Boshqarish"],
  allServices: [
    "Все сервисы Lumoko",
    "All Lumoko services",
    "Tüm Lumoko servisleri",
    "Lumokoтің барлық қызметтері",
    "Усе сэрвісы Lumoko",
    "Усі сервіси Lumoko",
    "Lumokoning barcha servislari",
  ],
  badge_1tb: ["+1 ТБ", "+1 TB", "+1 TB", "+1 ТБ", "+1 ТБ", "+1 ТБ", "+1 TB"],
  enter: ["Войти", "Log in", "Giriş yap", "Кіру", "Увайсці", "Увійти", "Kirish"],
  manage_tariff: [
    "Управлять тарифом",
    "Manage plan",
    "Tarifeyi yönet",
    "Тарифті басқару",
    "Кіраваць тарыфам",
    "Керувати тарифом",
    "Tarifni boshqarish",
  ],
  more: ["Ещё", "More", "Daha fazlası", "Тағы", "Яшчэ", "Ще", "Yana"],
  premium: ["Премиум", "Premium", "Premium", "Премиум", "Прэміум", "Преміум", "Premium"],
  subscription: ["Подписка", "Subscription", "Abonelik", "Жазылым", "Падпіска", "Підписка", "Obuna"],
  upgrade_tariff: [
    "Улучшить тариф",
    "Upgrade plan",
    "Tarifeyi yükseltin",
    "Тарифті жақсарту",
    "Палепшыць тарыф",
    "Покращити тариф",
    "Tarifni yaxshilash",
  ],
  "test-plural": LANGUAGES.map(testPlural),

  services: [
    "Сервисы Lumoko",
    "Lumoko services",
    "Lumoko servisleri",
    "Lumoko қызметтері",
    "Сэрвісы Lumoko",
    "Сервіси Lumoko",
    "Lumoko servislari",
  ],
  assistant: ["Ассистент", "Assistant", "Asistan", "Көмекші", "Асістэнт", "Асистент", "Yordamchi"],
  businessAssistant: [
    "Ассистент для бизнеса",
    "Assistant for business",
    "İşletmeler için asistan",
    "Бизнеске арналған көмекші",
    "Асістэнт для бізнесу",
    "Асистент для бізнесу",
    "Biznes uchun yordamchi",
  ],
  mail: ["Почта", "Mail", "Posta", "Пошта", "Пошта", "Пошта", "Pochta"],
  drive: ["Диск", "Drive", "Disk", "Диск", "Дыск", "Диск", "Disk"],
  calendar: ["Календарь", "Calendar", "Takvim", "Күнтізбе", "Каляндар", "Календар", "Taqvim"],
  calls: [
    "Видеовстречи",
    "Video calls",
    "Görüntülü görüşmeler",
    "Бейнекездесулер",
    "Відэасустрэчы",
    "Відеозустрічі",
    "Video uchrashuvlar",
  ],
  notes: ["Заметки", "Notes", "Notlar", "Жазбалар", "Нататкі", "Нотатки", "Eslatmalar"],
  whiteboard: ["Доски", "Whiteboards", "Beyaz tahtalar", "Тақталар", "Дошкі", "Дошки", "Doskalar"],
  messenger: ["Мессенджер", "Messenger", "Mesajlar", "Мессенджер", "Месенджар", "Месенджер", "Messenjer"],
  forms: ["Формы", "Forms", "Formlar", "Пішіндер", "Формы", "Форми", "Shakllar"],
  tracker: ["Задачи", "Tasks", "Görevler", "Тапсырмалар", "Задачы", "Завдання", "Vazifalar"],
  wiki: ["Вики", "Wiki", "Wiki", "Вики", "Вікі", "Вікі", "Viki"],
  Scrivo: LANGUAGES.map(() => "Scrivo"),
  mailings: ["Рассылки", "Newsletters", "Bültenler", "Таратылымдар", "Рассылкі", "Розсилки", "Xabarnomalar"],
  automation: [
    "Автоматизация",
    "Automation",
    "Otomasyon",
    "Автоматтандыру",
    "Аўтаматызацыя",
    "Автоматизація",
    "Avtomatlashtirish",
  ],
  contacts: ["Контакты", "Contacts", "Kişiler", "Контактілер", "Кантакты", "Контакти", "Kontaktlar"],
  serviceMailContacts: [
    "Контакты почты",
    "Mail contacts",
    "Posta kişileri",
    "Пошта контактілері",
    "Кантакты пошты",
    "Контакти пошти",
    "Pochta kontaktlari",
  ],
  staffDirectory: ["Сотрудники", "People", "Çalışanlar", "Қызметкерлер", "Супрацоўнікі", "Співробітники", "Xodimlar"],
  staffBlog: [
    "Блог сотрудников",
    "Staff blog",
    "Çalışan blogu",
    "Қызметкерлер блогы",
    "Блог супрацоўнікаў",
    "Блог співробітників",
    "Xodimlar blogi",
  ],
  mailingLists: [
    "Списки рассылки",
    "Mailing lists",
    "E-posta listeleri",
    "Тарату тізімдері",
    "Спісы рассылкі",
    "Списки розсилки",
    "Tarqatish roʻyxatlari",
  ],
  staffPortal: ["Портал", "Portal", "Portal", "Портал", "Партал", "Портал", "Portal"],
  legacyTracker: [
    "Прежние задачи",
    "Old tasks",
    "Eski görevler",
    "Бұрынғы тапсырмалар",
    "Ранейшыя задачы",
    "Попередні завдання",
    "Avvalgi vazifalar",
  ],
  staffHelp: ["Помощь", "Help", "Yardım", "Көмек", "Дапамога", "Допомога", "Yordam"],
  roomBooking: [
    "Переговорные",
    "Meeting rooms",
    "Toplantı odaları",
    "Кездесу бөлмелері",
    "Перагаворныя",
    "Переговорні",
    "Majlis xonalari",
  ],
  cloudConsole: [
    "Консоль облака",
    "Cloud console",
    "Bulut konsolu",
    "Бұлт консолі",
    "Кансоль воблака",
    "Консоль хмари",
    "Bulut konsoli",
  ],
  extensions: ["Расширения", "Extensions", "Uzantılar", "Кеңейтімдер", "Пашырэнні", "Розширення", "Kengaytmalar"],

  // Texts that other web pages with this menu use.
  maker: LANGUAGES.map(() => "Lumoko"),
  family: LANGUAGES.map(() => "Tandem"),
  search: ["Поиск", "Search", "Arama", "Іздеу", "Пошук", "Пошук", "Qidiruv"],
  maps: ["Карты", "Maps", "Haritalar", "Карталар", "Карты", "Карти", "Xaritalar"],
  translator: ["Переводчик", "Translator", "Çeviri", "Аудармашы", "Перакладчык", "Перекладач", "Tarjimon"],
  photos: ["Фото", "Photos", "Fotoğraflar", "Фото", "Фота", "Фото", "Foto"],
  documents: ["Документы", "Documents", "Belgeler", "Құжаттар", "Дакументы", "Документи", "Hujjatlar"],
  spreadsheets: ["Таблицы", "Spreadsheets", "Tablolar", "Кестелер", "Табліцы", "Таблиці", "Jadvallar"],
  presentations: [
    "Презентации",
    "Presentations",
    "Sunular",
    "Презентациялар",
    "Прэзентацыі",
    "Презентації",
    "Taqdimotlar",
  ],
  passwords: ["Пароли", "Passwords", "Parolalar", "Құпиясөздер", "Паролі", "Паролі", "Parollar"],
  surveys: ["Опросы", "Surveys", "Anketler", "Сауалнамалар", "Апытанні", "Опитування", "Soʻrovnomalar"],
  bookmarks: ["Закладки", "Bookmarks", "Yer işaretleri", "Бетбелгілер", "Закладкі", "Закладки", "Xatchoʻplar"],
  news: ["Новости", "News", "Haberler", "Жаңалықтар", "Навіны", "Новини", "Yangiliklar"],
  weather: ["Погода", "Weather", "Hava durumu", "Ауа райы", "Надвор’е", "Погода", "Ob-havo"],
  support: ["Поддержка", "Support", "Destek", "Қолдау", "Падтрымка", "Підтримка", "Qoʻllab-quvvatlash"],
} satisfies Readonly<Record<string, readonly (string | ((values: LabelValues) => string))[]>>;

/**
 * `texts` is checked with `satisfies` rather than given a type, which keeps its exact keys. With
 * the `Record` type as an annotation, this would be just `string`, and a misspelt key would
 * compile.
 */
export type LabelKey = keyof typeof texts;

/** All texts by language, as functions of their values, with the plural rules of the language. */
export const globalBarLabels = Object.fromEntries(
  LANGUAGES.map((language, column) => {
    // The position in `LANGUAGES` selects the column: "tr" is at index 2, so `more` becomes "Daha
    // fazlası". Reordering the languages therefore means reordering every row.
    const labels = Object.entries(texts).map(([key, columns]) => {
      // The type of `texts` doesn't check the length of a row, and the `!` hides a gap. A language
      // added without a text in some row would pass the check of the key in `globalBarLabel` and
      // fail only when that text is called.
      const text = columns[column]!;
      // Fixed texts become functions that ignore their argument, so callers needn't distinguish
      // them from those that depend on a number.
      return [key, typeof text === "string" ? () => text : text];
    });
    // `Object.fromEntries` forgets which keys it was given, so the type is stated here. It holds
    // because `labels` has one entry for each key of `texts`.
    const globalBar: Readonly<Record<LabelKey, (values: LabelValues) => string>> = Object.fromEntries(labels);
    // The texts and the bare rules are separate sets: the first is looked up by `globalBarLabel`,
    // the second serves texts that are defined elsewhere. `getLabelRules` has a rule of its own
    // only for English; the other languages share the one by digits.
    const keysets = { "tessel-components": { "global-bar": globalBar }, lexaro: { dynamic: getLabelRules(language) } };
    return [language, keysets] as const;
  }),
);

/** Returns a text of the menu. Throws if the language or key is unknown. */
export function globalBarLabel(language: string, key: string): string {
  // `hasOwn` also rejects names that every object inherits, such as "toString", which a plain
  // lookup would find.
  assert(Object.hasOwn(globalBarLabels, language), `Unsupported lang "${language}"`);
  const labels = globalBarLabels[language]!["tessel-components"]["global-bar"];
  // The key may come from a caller that TypeScript doesn't check, such as `getI18nFn` in the
  // context of the menu. An error that names the key and language is easier to trace than a call
  // of `undefined`.
  assert(Object.hasOwn(labels, key), `Unknown key "${key}" for lang "${language}"`);
  // No values are passed, which suffices for fixed texts. For "test-plural" the missing count is
  // taken as 0, so the result is the empty form.
  return labels[key as LabelKey]({});
}

/**
 * The locale is read at each call, not when the module loads. It must be one of `LANGUAGES`, or
 * this throws.
 */
export const translateLabel = (key: LabelKey) => globalBarLabel(getLocale(), key);
