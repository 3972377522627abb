/*
 * Holds the explanations of cell errors in Russian, English, Turkish and Kazakh. `findCellError`
 * chooses the key: a violated validation comes first, then the error type stored with the value,
 * an unreadable formula or a wrong argument count, a link that can't be opened, and at the end the
 * error value itself, so a plain `#DIV/0!` gets `div`. `explainCellError` can then replace that
 * text with one that names other cells. For this, `error_from` takes a finished explanation as
 * `{text}`, and `error_circle` takes a chain of addresses such as `A6 → C6 → A6`.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The keys also appear as values in the tables of `findCellError`, so a renamed key has to change
 * there too. `other` serves error values that its table lacks, and `error_spill_non_empty` serves
 * both `#SPILL!` and the stored type `spill-non-empty`. Placeholders are filled by name and must
 * be spelled alike in each language. `{allowed}` is followed by a period, so the inserted
 * description comes without one, as in "Целое число: от 1 до 9". The texts of `error_formula`
 * differ on purpose: English names a decimal point and commas, the others a decimal comma and
 * semicolons.
 */
export const { t } = createMessages({
  error_data_validation: {
    ru: "Такого значения нет в списке, который задан для этой ячейки.",
    en: "This value isn’t in the list that the cell allows.",
    tr: "Bu değer, hücrenin izin verdiği listede yok.",
    kk: "Бұл мән ұяшыққа берілген тізімде жоқ.",
  },
  error_invalid_value: {
    ru: "Это значение сюда не подходит. {allowed}.",
    en: "This value isn’t allowed here. {allowed}.",
    tr: "Bu hücre böyle bir değer almaz. {allowed}.",
    kk: "Бұл ұяшық мұндай мәнді қабылдамайды. {allowed}.",
  },
  error_formula: {
    ru: "Формулу не удалось прочитать. Проверьте скобки и кавычки. Дробную часть числа отделяет запятая, аргументы — точка с запятой.",
    en: "The formula can’t be read. Check its brackets and quotes. Numbers have a decimal point, and commas separate the arguments.",
    tr: "Formül okunamadı. Parantezleri ve tırnakları denetleyin. Sayıların ondalık kısmını virgül, bağımsız değişkenleri noktalı virgül ayırır.",
    kk: "Формуланы оқу мүмкін болмады. Жақшалар мен тырнақшаларды тексеріңіз. Санның бөлшек бөлігін үтір, аргументтерді нүктелі үтір бөледі.",
  },
  error_argument_count: {
    ru: "У функции в формуле слишком много или слишком мало аргументов.",
    en: "A function in the formula has too many or too few arguments.",
    tr: "Formüldeki bir işlevin bağımsız değişkenleri çok fazla veya çok az.",
    kk: "Формуладағы функцияның аргументтері тым көп немесе тым аз.",
  },
  error_from: {
    ru: "Ошибка приходит из ячейки {cell}. {text}",
    en: "The error comes from {cell}. {text}",
    tr: "Hata {cell} hücresinden geliyor. {text}",
    kk: "Қате {cell} ұяшығынан келеді. {text}",
  },
  error_circle: {
    ru: "Формулы ссылаются друг на друга по кругу: {cells}.",
    en: "The formulas refer to each other in a circle: {cells}.",
    tr: "Formüller birbirine döngüsel olarak başvuruyor: {cells}.",
    kk: "Формулалар бір-біріне тұйық шеңбермен сілтейді: {cells}.",
  },
  error_spill_merged: {
    ru: "Результату мешают объединённые ячейки.",
    en: "Merged cells are in the way of the result.",
    tr: "Birleştirilmiş hücreler sonucun yerini kapatıyor.",
    kk: "Нәтижеге біріктірілген ұяшықтар кедергі.",
  },
  error_spill_overflow: {
    ru: "Результат выходит за край листа.",
    en: "The result reaches beyond the edge of the sheet.",
    tr: "Sonuç çalışma sayfasının kenarını aşıyor.",
    kk: "Нәтиже парақтың шетінен шығып кетеді.",
  },
  error_spill_non_empty: {
    ru: "Результату не хватает места: очистите ячейки рядом.",
    en: "There is no room for the result. Clear the cells next to it.",
    tr: "Sonuç için yer yok. Yandaki hücreleri temizleyin.",
    kk: "Нәтижеге орын жетпейді: жанындағы ұяшықтарды тазалаңыз.",
  },
  error_has_cycle_ref: {
    ru: "Формула прямо или через другие ячейки ссылается сама на себя.",
    en: "The formula refers to its own cell, directly or through others.",
    tr: "Formül doğrudan veya başka hücreler üzerinden kendi hücresine başvuruyor.",
    kk: "Формула тікелей не басқа ұяшықтар арқылы өзіне сілтейді.",
  },
  hyperlink_error_unknown_protocol: {
    ru: "Эта ссылка не откроется: можно открыть только адреса сайтов и электронной почты.",
    en: "This link won’t open: only web and email links can be opened.",
    tr: "Bu bağlantı açılmaz: yalnızca web ve e-posta adresleri açılabilir.",
    kk: "Бұл сілтеме ашылмайды: тек сайт және электрондық пошта мекенжайлары ашылады.",
  },
  null: {
    ru: "У диапазонов в формуле нет общих ячеек.",
    en: "The ranges in the formula have no cells in common.",
    tr: "Formüldeki aralıkların ortak hücresi yok.",
    kk: "Формуладағы ауқымдардың ортақ ұяшығы жоқ.",
  },
  div: {
    ru: "Формула делит на ноль или на пустую ячейку.",
    en: "The formula divides by zero or by an empty cell.",
    tr: "Formül sıfıra veya boş bir hücreye bölüyor.",
    kk: "Формула нөлге не бос ұяшыққа бөледі.",
  },
  value: {
    ru: "В формуле значение не того типа, например текст вместо числа.",
    en: "A value in the formula has the wrong type, such as text instead of a number.",
    tr: "Formüldeki bir değerin türü yanlış, örneğin sayı yerine metin.",
    kk: "Формуладағы мәннің түрі дұрыс емес, мысалы сан орнына мәтін.",
  },
  ref: {
    ru: "Ячеек, на которые ссылается формула, больше нет.",
    en: "The cells that the formula refers to are gone.",
    tr: "Formülün başvurduğu hücreler artık yok.",
    kk: "Формула сілтейтін ұяшықтар енді жоқ.",
  },
  name: {
    ru: "В формуле есть неизвестное имя или функция. Проверьте, нет ли опечатки, и заключите текст в кавычки.",
    en: "The formula has an unknown name or function. Check its spelling, and put text in quotes.",
    tr: "Formülde bilinmeyen bir ad veya işlev var. Yazımını denetleyin ve metinleri tırnak içine alın.",
    kk: "Формулада белгісіз атау не функция бар. Жазылуын тексеріп, мәтінді тырнақшаға алыңыз.",
  },
  num: {
    ru: "Такое число вычислить нельзя, или оно слишком велико.",
    en: "The number can’t be calculated, or is too large.",
    tr: "Bu sayı hesaplanamıyor veya çok büyük.",
    kk: "Бұл санды есептеу мүмкін емес немесе ол тым үлкен.",
  },
  na: {
    ru: "Нужное значение не найдено.",
    en: "The value wasn’t found.",
    tr: "Aranan değer bulunamadı.",
    kk: "Ізделген мән табылмады.",
  },
  calc: {
    ru: "Формула дала пустой результат.",
    en: "The formula gives an empty result.",
    tr: "Formül boş bir sonuç veriyor.",
    kk: "Формула бос нәтиже берді.",
  },
  other: {
    ru: "Значение этой формулы получить не удалось.",
    en: "The value of this formula couldn’t be calculated.",
    tr: "Bu formülün değeri alınamadı.",
    kk: "Бұл формуланың мәнін алу мүмкін болмады.",
  },
});
