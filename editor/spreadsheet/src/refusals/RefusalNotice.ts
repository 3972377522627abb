/*
 * Turns refused commands into warning toasts in the user's language. The command manager emits a
 * reason code, the code picks a text from a table, and two of the reasons can replace parts of the
 * standard toast with content from their own helpers. All these toasts share one id, through which
 * the notice is closed again when editing in the formula bar store ends. Nothing here decides
 * whether a command is refused; it only reports the outcome.
 */
import { toastStore } from "@zorvy/design-system/core";
import { actionTable } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { Refusal } from "@zorvy/sheet-operations";
import { Initable, reaction, service } from "@zorvy/signals";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { pivotToast } from "../pivotTables/pivotNotice.ts";
import { explainRefusedValue } from "../valueLists/explainRefusedValue.ts";

/**
 * Each of the four languages is required, so a message that lacks a translation fails the type
 * check instead of showing up blank.
 */
type Texts = Readonly<Record<"ru" | "en" | "tr" | "kk", string>>;

/**
 * The keys are the reason codes themselves. Because the record covers the whole `Refusal` union, a
 * new reason in the operations package doesn't compile until it has texts here, and a misspelt or
 * removed code is rejected as well. The limits, such as 255, 8192 or 32 767 characters, are
 * written into the sentences and not taken from constants, so a changed limit has to be edited
 * here in all four languages, each with its own digit grouping: 8,192 in English, 8.192 in
 * Turkish. Codes that begin with "defined-name" are about names in general, while "no-name",
 * "name-too-long", "same-name", "reserved-name" and "restricted-symbols" speak of sheet names.
 */
const texts: Readonly<Record<Refusal, Texts>> = {
  "array-in-merge": {
    ru: "Формулу массива нельзя поместить в объединённые ячейки.",
    en: "An array formula can’t be put into merged cells.",
    tr: "Dizi formülü birleştirilmiş hücrelere yazılamaz.",
    kk: "Массив формуласын біріктірілген ұяшықтарға енгізуге болмайды.",
  },
  "array-in-sort": {
    ru: "Строки с формулой массива нельзя сортировать.",
    en: "Rows with an array formula can’t be sorted.",
    tr: "Dizi formülü içeren satırlar sıralanamaz.",
    kk: "Массив формуласы бар жолдарды сұрыптауға болмайды.",
  },
  "array-in-table": {
    ru: "Формулу массива нельзя поместить в таблицу с данными.",
    en: "An array formula can’t be put into a table.",
    tr: "Dizi formülü bir tabloya yazılamaz.",
    kk: "Массив формуласын деректер кестесіне енгізуге болмайды.",
  },
  "cell-has-thread": {
    ru: "В этой ячейке уже есть комментарий, поэтому примечание к ней добавить нельзя.",
    en: "This cell already has a comment, so a note can’t be added.",
    tr: "Bu hücrede zaten bir yorum var, bu yüzden not eklenemez.",
    kk: "Бұл ұяшықта пікір бар, сондықтан оған ескертпе қосуға болмайды.",
  },
  "changes-query-table": {
    ru: "Столбцы этой таблицы задаёт её запрос, поэтому здесь их нельзя добавлять и удалять.",
    en: "This table takes its columns from a query, so they can’t be added or deleted here.",
    tr: "Bu tablonun sütunları bir sorgudan gelir; burada sütun eklenemez veya silinemez.",
    kk: "Бұл кестенің бағандарын сұрау анықтайды, сондықтан оларды мұнда қосуға немесе жоюға болмайды.",
  },
  "defined-name-begins-wrong": {
    ru: "Имя должно начинаться с буквы или подчёркивания.",
    en: "A name must begin with a letter or an underscore.",
    tr: "Ad bir harf veya alt çizgiyle başlamalıdır.",
    kk: "Атау әріптен немесе астын сызу белгісінен басталуы керек.",
  },
  "defined-name-has-signs": {
    ru: "В имени могут быть только буквы, цифры, точки и подчёркивания, без пробелов.",
    en: "A name can only contain letters, digits, full stops and underscores, and no spaces.",
    tr: "Adda yalnızca harf, rakam, nokta ve alt çizgi bulunabilir, boşluk olamaz.",
    kk: "Атауда тек әріптер, сандар, нүктелер және астын сызу белгілері болады, бос орын болмайды.",
  },
  "defined-name-required": {
    ru: "Введите имя.",
    en: "Enter a name.",
    tr: "Bir ad girin.",
    kk: "Атауды енгізіңіз.",
  },
  "defined-name-reserved": {
    ru: "Это имя похоже на адрес ячейки или значение. Выберите другое.",
    en: "This name looks like a cell address or a value. Choose another one.",
    tr: "Bu ad bir hücre adresine veya değere benziyor. Başka bir ad seçin.",
    kk: "Бұл атау ұяшық мекенжайына немесе мәнге ұқсайды. Басқасын таңдаңыз.",
  },
  "defined-name-too-long": {
    ru: "В имени может быть не больше 255 символов.",
    en: "A name can have up to 255 characters.",
    tr: "Ad en fazla 255 karakter olabilir.",
    kk: "Атауда 255 таңбадан артық болмауы керек.",
  },
  "deletes-table-header": {
    ru: "Строку заголовков таблицы нельзя удалить отдельно от таблицы.",
    en: "The header row of a table can’t be deleted without the table.",
    tr: "Bir tablonun başlık satırı, tablo olmadan silinemez.",
    kk: "Кестенің тақырып жолын кестесіз жоюға болмайды.",
  },
  "fill-meets-values": {
    ru: "Ячейки ниже уже заполнены. Чтобы заменить их, потяните угол выделения вниз.",
    en: "The cells below are filled already. To replace them, drag the corner of the selection down.",
    tr: "Aşağıdaki hücreler zaten dolu. Onları değiştirmek için seçimin köşesini aşağı sürükleyin.",
    kk: "Төмендегі ұяшықтар толтырылған. Оларды ауыстыру үшін таңдаудың бұрышын төмен сүйреңіз.",
  },
  "filter-meets-table": {
    ru: "Фильтр не может захватывать часть таблицы. Выделите ячейки внутри таблицы или вне её.",
    en: "A filter can’t cover a part of a table. Select cells inside the table or outside it.",
    tr: "Filtre bir tablonun bir bölümünü kapsayamaz. Tablonun içindeki veya dışındaki hücreleri seçin.",
    kk: "Сүзгі кестенің бір бөлігін қамти алмайды. Кесте ішіндегі немесе сыртындағы ұяшықтарды таңдаңыз.",
  },
  "formula-in-table-header": {
    ru: "В заголовке таблицы может быть только текст, а не формула.",
    en: "A table header can only contain text, not a formula.",
    tr: "Tablo başlığı formül değil, yalnızca metin olabilir.",
    kk: "Кесте тақырыбы формула емес, тек мәтін бола алады.",
  },
  "formula-too-long": {
    ru: "Формула длиннее 8192 символов. Разделите её на несколько ячеек.",
    en: "This formula has more than 8,192 characters. Spread it over several cells.",
    tr: "Bu formül 8.192 karakterden uzun. Formülü birkaç hücreye bölün.",
    kk: "Формула 8192 таңбадан ұзын. Оны бірнеше ұяшыққа бөліңіз.",
  },
  "hides-everything": {
    ru: "Нельзя скрыть все строки или все столбцы листа.",
    en: "At least one row and one column of a sheet must stay visible.",
    tr: "Bir çalışma sayfasının tüm satırları veya sütunları gizlenemez.",
    kk: "Парақтың барлық жолын немесе барлық бағанын жасыруға болмайды.",
  },
  "in-pivot-table": {
    ru: "Содержимое сводных таблиц менять нельзя.",
    en: "The contents of pivot tables can’t be changed.",
    tr: "Özet tabloların içeriği değiştirilemez.",
    kk: "Жиынтық кестелердің мазмұнын өзгертуге болмайды.",
  },
  "invalid-value": {
    ru: "Проверка данных не допускает в этой ячейке такое значение.",
    en: "The data validation of this cell doesn’t allow such a value.",
    tr: "Bu hücrenin veri doğrulaması böyle bir değere izin vermiyor.",
    kk: "Бұл ұяшықтың деректерді тексеру ережесі мұндай мәнге рұқсат бермейді.",
  },
  "last-visible-sheet": {
    ru: "В книге должен остаться хотя бы один видимый лист.",
    en: "A workbook needs at least one visible sheet.",
    tr: "Çalışma kitabında en az bir görünür çalışma sayfası kalmalıdır.",
    kk: "Кітапта кемінде бір көрінетін парақ қалуы керек.",
  },
  "link-too-long": {
    ru: "Адрес ссылки длиннее 2079 символов.",
    en: "The address of this link has more than 2,079 characters.",
    tr: "Bu bağlantının adresi 2.079 karakterden uzun.",
    kk: "Сілтеме мекенжайы 2079 таңбадан ұзын.",
  },
  "list-too-long": {
    ru: "Список значений слишком длинный. Поместите значения в ячейки и укажите их диапазон.",
    en: "The list of values is too long. Put the values into cells and use their range.",
    tr: "Değer listesi çok uzun. Değerleri hücrelere yazın ve aralığını belirtin.",
    kk: "Мәндер тізімі тым ұзын. Мәндерді ұяшықтарға енгізіп, олардың ауқымын көрсетіңіз.",
  },
  "locked-cells": {
    ru: "Лист защищён, и эти ячейки закрыты для изменений.",
    en: "The sheet is protected, and these cells are locked.",
    tr: "Çalışma sayfası korumalı ve bu hücreler kilitli.",
    kk: "Парақ қорғалған, бұл ұяшықтарды өзгертуге болмайды.",
  },
  "merge-in-table": {
    ru: "Ячейки таблицы с данными нельзя объединить.",
    en: "The cells of a table can’t be merged.",
    tr: "Bir tablonun hücreleri birleştirilemez.",
    kk: "Деректер кестесінің ұяшықтарын біріктіруге болмайды.",
  },
  "moves-table-column": {
    ru: "Столбец таблицы нельзя переместить вместе со столбцом листа. Переместите таблицу целиком.",
    en: "A column of a table can’t move with the column of the sheet. Move the whole table.",
    tr: "Tablonun bir sütunu, çalışma sayfasının sütunuyla birlikte taşınamaz. Tablonun tamamını taşıyın.",
    kk: "Кесте бағанын парақ бағанымен бірге жылжытуға болмайды. Кестені толығымен жылжытыңыз.",
  },
  "name-taken": {
    ru: "Такое имя уже есть. Выберите другое.",
    en: "This name is taken. Choose another one.",
    tr: "Bu ad zaten kullanılıyor. Başka bir ad seçin.",
    kk: "Мұндай атау бар. Басқасын таңдаңыз.",
  },
  "name-too-long": {
    ru: "В имени листа может быть не больше 31 символа.",
    en: "A sheet name can have up to 31 characters.",
    tr: "Çalışma sayfasının adı en fazla 31 karakter olabilir.",
    kk: "Парақ атауында 31 таңбадан артық болмауы керек.",
  },
  "no-name": {
    ru: "Листу нужно имя.",
    en: "A sheet needs a name.",
    tr: "Çalışma sayfasının bir adı olmalıdır.",
    kk: "Параққа атау керек.",
  },
  "no-series": {
    ru: "В выделенных ячейках нет данных для диаграммы.",
    en: "The selected cells have no data for a chart.",
    tr: "Seçili hücrelerde grafik için veri yok.",
    kk: "Таңдалған ұяшықтарда диаграммаға арналған деректер жоқ.",
  },
  "no-worksheet": {
    ru: "Этот лист нельзя скопировать.",
    en: "This sheet can’t be copied.",
    tr: "Bu çalışma sayfası kopyalanamaz.",
    kk: "Бұл парақты көшіруге болмайды.",
  },
  "part-of-array": {
    ru: "Нельзя изменить часть массива. Выделите его целиком.",
    en: "A part of an array can’t be changed. Select the whole array.",
    tr: "Dizinin bir bölümü değiştirilemez. Dizinin tamamını seçin.",
    kk: "Массивтің бір бөлігін өзгертуге болмайды. Оны толығымен таңдаңыз.",
  },
  "paste-leaves-sheet": {
    ru: "Данные не помещаются на листе. Выберите место выше или левее.",
    en: "The data doesn’t fit on the sheet. Choose a place further up or to the left.",
    tr: "Veriler çalışma sayfasına sığmıyor. Daha yukarıda veya solda bir yer seçin.",
    kk: "Деректер параққа сыймайды. Жоғарырақ немесе солырақ орынды таңдаңыз.",
  },
  "paste-too-large": {
    ru: "Слишком много ячеек для одной вставки. Выделите меньший диапазон.",
    en: "Too many cells to paste at once. Select a smaller range.",
    tr: "Tek yapıştırma için çok fazla hücre var. Daha küçük bir aralık seçin.",
    kk: "Бір рет қою үшін ұяшықтар тым көп. Кішірек ауқымды таңдаңыз.",
  },
  "pushes-cells-off": {
    ru: "Вставка вытеснила бы заполненные ячейки за край листа. Сначала освободите место в его конце.",
    en: "This would push cells with content off the sheet. Make room at its end first.",
    tr: "Bu işlem dolu hücreleri çalışma sayfasının dışına iter. Önce çalışma sayfasının sonunda yer açın.",
    kk: "Бұл әрекет толтырылған ұяшықтарды парақтан тыс ығыстырады. Алдымен парақтың соңынан орын босатыңыз.",
  },
  "ranges-apart": {
    ru: "Вместе можно копировать только области в одних и тех же строках или столбцах, а вырезать — только одну область.",
    en: "Only ranges in the same rows or columns can be copied together, and only a single range can be cut.",
    tr: "Yalnızca aynı satır veya sütunlardaki aralıklar birlikte kopyalanabilir; kesmek için tek aralık seçin.",
    kk: "Бірге тек бірдей жолдардағы немесе бағандардағы ауқымдарды көшіруге, ал қиып алуға тек бір ауқымды болады.",
  },
  "reserved-name": {
    ru: "Лист нельзя назвать «History»: другие программы оставляют это имя для себя.",
    en: "A sheet can’t be called “History”, because other programs reserve this name.",
    tr: "Bir çalışma sayfasına “History” adı verilemez: diğer programlar bu adı kendileri için ayırır.",
    kk: "Парақты «History» деп атауға болмайды: басқа бағдарламалар бұл атауды өздері пайдаланады.",
  },
  "restricted-symbols": {
    ru: "В имени листа нельзя использовать символы \\ / ? * [ ] : и апостроф по краям.",
    en: "A sheet name can’t contain the characters \\ / ? * [ ] : or begin or end with an apostrophe.",
    tr: "Çalışma sayfasının adında \\ / ? * [ ] : karakterleri ve başta veya sonda kesme işareti kullanılamaz.",
    kk: "Парақ атауында \\ / ? * [ ] : таңбаларын және шетінде апострофты қолдануға болмайды.",
  },
  "same-name": {
    ru: "Лист с таким именем уже есть.",
    en: "There is already a sheet with this name.",
    tr: "Bu adda bir çalışma sayfası zaten var.",
    kk: "Мұндай атаулы парақ бар.",
  },
  "selections-overlap": {
    ru: "Выделенные диапазоны пересекаются. Выделите их заново.",
    en: "The selected ranges overlap. Select them again.",
    tr: "Seçili aralıklar çakışıyor. Yeniden seçin.",
    kk: "Таңдалған ауқымдар қиылысады. Оларды қайта таңдаңыз.",
  },
  "splits-array": {
    ru: "Это разорвало бы массив. Перемещать или удалять его можно только целиком.",
    en: "This would split an array. It can only be moved or deleted as a whole.",
    tr: "Bu işlem bir diziyi böler. Dizi yalnızca bütün olarak taşınabilir veya silinebilir.",
    kk: "Бұл әрекет массивті бөліп жібереді. Оны тек толығымен жылжытуға немесе жоюға болады.",
  },
  "table-without-header": {
    ru: "У этой таблицы нет строки заголовков, поэтому фильтр ей не добавить.",
    en: "This table has no header row, so it can’t have a filter.",
    tr: "Bu tablonun başlık satırı olmadığından filtre eklenemez.",
    kk: "Бұл кестеде тақырып жолы жоқ, сондықтан оған сүзгі қосуға болмайды.",
  },
  "tables-overlap": {
    ru: "Таблица легла бы на другую таблицу. Выберите другое место.",
    en: "The table would overlap another one. Choose another place.",
    tr: "Tablo başka bir tablonun üzerine gelir. Başka bir yer seçin.",
    kk: "Кесте басқа кестенің үстіне түседі. Басқа орынды таңдаңыз.",
  },
  "tears-filter": {
    ru: "Часть строк скрыта фильтром, и сдвиг ячеек перемешал бы данные. Сначала покажите все строки.",
    en: "A filter hides some of the rows, so moving cells would mix up the data. Show all rows first.",
    tr: "Satırların bir kısmı filtreyle gizli, hücreleri kaydırmak verileri karıştırır. Önce tüm satırları gösterin.",
    kk: "Жолдардың бір бөлігін сүзгі жасырып тұр, ұяшықтарды жылжыту деректерді шатастырады. Алдымен барлық жолды көрсетіңіз.",
  },
  "tears-merge": {
    ru: "Это разорвало бы объединённые ячейки. Сначала разделите их или выберите другое место.",
    en: "This would tear merged cells apart. Unmerge them first, or choose another place.",
    tr: "Bu işlem birleştirilmiş hücreleri böler. Önce hücreleri ayırın veya başka bir yer seçin.",
    kk: "Бұл біріктірілген ұяшықтарды бөліп жібереді. Алдымен оларды бөліңіз немесе басқа орынды таңдаңыз.",
  },
  "tears-pivot-table": {
    ru: "Это разорвало бы сводную таблицу. Перемещать или удалять её можно только целиком.",
    en: "This would split a pivot table. It can only be moved or deleted as a whole.",
    tr: "Bu işlem bir özet tabloyu böler. Özet tablo yalnızca bütün olarak taşınabilir veya silinebilir.",
    kk: "Бұл әрекет жиынтық кестені бөліп жібереді. Оны тек толығымен жылжытуға немесе жоюға болады.",
  },
  "tears-table": {
    ru: "Это разорвало бы таблицу. Выделите её строки или столбцы целиком.",
    en: "This would split a table. Select whole rows or columns of it.",
    tr: "Bu işlem bir tabloyu böler. Tablonun satırlarını veya sütunlarını bütün olarak seçin.",
    kk: "Бұл әрекет кестені бөліп жібереді. Оның жолдарын немесе бағандарын толығымен таңдаңыз.",
  },
  "text-too-long": {
    ru: "В ячейке помещается не больше 32 767 символов. Разделите текст на несколько ячеек.",
    en: "A cell can hold up to 32,767 characters. Spread the text over several cells.",
    tr: "Bir hücre en fazla 32.767 karakter alır. Metni birkaç hücreye bölün.",
    kk: "Ұяшыққа 32 767 таңбадан артық сыймайды. Мәтінді бірнеше ұяшыққа бөліңіз.",
  },
  "too-many-comments": {
    ru: "Комментарии повторились бы слишком много раз. Вставьте только значения или выделите меньше ячеек.",
    en: "The comments would be repeated too many times. Paste only the values, or select fewer cells.",
    tr: "Yorumlar çok fazla kez yinelenirdi. Yalnızca değerleri yapıştırın veya daha az hücre seçin.",
    kk: "Пікірлер тым көп қайталанар еді. Тек мәндерді қойыңыз немесе азырақ ұяшық таңдаңыз.",
  },
  "too-many-number-formats": {
    ru: "В книге слишком много числовых форматов, новый добавить нельзя.",
    en: "The workbook has too many number formats, so another one can’t be added.",
    tr: "Çalışma kitabında çok fazla sayı biçimi var; yenisi eklenemez.",
    kk: "Кітапта сан пішімдері тым көп, жаңасын қосуға болмайды.",
  },
  "too-many-series": {
    ru: "Для диаграммы выделено слишком много рядов данных. Выделите меньше ячеек.",
    en: "Too many series for a chart. Select fewer cells.",
    tr: "Bir grafik için çok fazla seri seçildi. Daha az hücre seçin.",
    kk: "Диаграмма үшін тым көп деректер қатары таңдалды. Азырақ ұяшық таңдаңыз.",
  },
};

/**
 * Since the message keys equal the reason codes, a reason from the emitter can be passed to `t`
 * directly, with no mapping in between.
 */
const { t } = createMessages(texts);

/**
 * The heading has its own message set because `texts` accepts nothing but reason codes as keys.
 * The alias `title` keeps this function apart from `t`, which gives the body.
 */
const { t: title } = createMessages({
  refused: {
    ru: "Так сделать нельзя",
    en: "This can’t be done",
    tr: "Bu işlem yapılamaz",
    kk: "Бұлай істеуге болмайды",
  },
});

/**
 * Creating and closing the toast must use the same id. As it is one id for all reasons, the end of
 * an edit closes whichever refusal is shown under it, not just one about a refused value.
 */
const NOTICE = "command-refused";

/** Shows a notice why a command wasn't executed. */
class RefusalNotice extends Initable {
  /**
   * Sets up two independent listeners: one shows a toast for each refusal event, the other watches
   * `formulaBarStore.isEditing`. The second does nothing when an edit begins, because `isEditing
   * ||` stops there, and closes the toast when the value turns false. A refusal that leaves the
   * edit open, for instance, keeps its explanation on screen until the user finishes or abandons
   * that edit.
   */
  override init(): void {
    super.init();
    // The handler runs once per refusal and gets nothing but the code. Any detail about the cell
    // or the value has to come from the helpers called below, which take no arguments and so
    // depend on the state at the moment of the event. Calling them later, or deferring this
    // handler, could describe a different state.
    commandManager.emitter.subscribe("refusal", (reason) => {
      // Only values rejected by data validation are counted, once for each event, even if the
      // toast with the same id is still open. The names passed here identify the action in the
      // statistics and aren't shown to the user.
      if (reason === "invalid-value")
        actionTable.count("DataValidationInputInvalidData", "Popup", { caller: "App_action" });
      // Picks the special content for the two reasons that have some. For every other reason this
      // is `undefined`, and spreading `undefined` into an object literal adds nothing, so the
      // standard toast stays as it is.
      const own =
        reason === "invalid-value" ? explainRefusedValue() : reason === "in-pivot-table" ? pivotToast() : undefined;
      // `own` is spread last on purpose: a field it contains wins over the standard one, and
      // fields it lacks keep their defaults. For "no-name" `own` is `undefined`, so an English
      // user sees the title “This can’t be done” above “A sheet needs a name.” For
      // "in-pivot-table", a `children` field from `pivotToast()` would replace the table's
      // sentence, while the warning style would remain unless that is given too. Moving the spread
      // to the top would make the general texts hide the specific ones. An `id` in `own` would
      // also win, and the close below looks only for `NOTICE`.
      toastStore.create({
        id: NOTICE,
        feedback: "warning",
        title: title("refused"),
        children: t(reason),
        ...own,
      });
    });
    // The notice about a refused value is obsolete when the edit ends.
    reaction(
      () => formulaBarStore.isEditing,
      (isEditing) => isEditing || toastStore.close(NOTICE),
    );
  }
}

/**
 * The class adds no method besides `init`, so other code has nothing to call in order to show a
 * notice: a command reports its refusal through the command manager's emitter, and the toast
 * follows from that. To support a new reason, add its texts to the table; a branch in the handler
 * is needed only if the toast should differ from the standard one.
 */
export const refusalNotice = service(RefusalNotice);
