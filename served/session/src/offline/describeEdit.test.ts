/*
 * Checks the sentences that describeEdit makes for single edits, in the four interface languages.
 * Each row pairs an edit with its expected texts, and the test builds the sentence once per
 * allowed locale and compares the whole list. The rows cover named sheets, ranges, causes, edits
 * of cells that carry no range, and failed undo and redo. The locale is state shared by the whole
 * module, so it is put back after each test.
 */
import { allowedLocales, setLocale } from "@zorvy/i18n";
import type { EditSummary } from "@zorvy/instructions";
import { afterEach, expect, test } from "vitest";
import { describeEdit } from "./describeEdit.ts";

// The loop in the test ends on the last allowed locale, and setLocale outlives the test. Without
// this, whatever runs next would start in that language.
afterEach(() => setLocale("ru"));

// The texts stand in the order of allowedLocales: Russian, English, Turkish, Kazakh. In a range,
// the last four numbers are top, left, bottom and right, counted from zero, so 1, 1, 2, 2 is
// B2:C3. A -1 for both columns means whole rows, which is why 4 to 6 reads as rows 5–7.
test.each<[EditSummary, readonly string[]]>([
  [
    { thing: "sheet", act: "deleted", name: "Plan" },
    ["Лист «Plan» не удалён", "Sheet “Plan” wasn’t deleted", "“Plan” sayfası silinmedi", "«Plan» парағы жойылмады"],
  ],
  [
    { thing: "cells", act: "deleted", range: [0, 4, -1, 6, -1] },
    ["Строки 5–7 не удалены", "Rows 5–7 weren’t deleted", "5–7. satırlar silinmedi", "5–7-жолдар жойылмады"],
  ],
  [
    { thing: "cells", act: "changed", range: [0, 1, 1, 1, 1] },
    ["Ячейка B2 не изменена", "Cell B2 wasn’t changed", "B2 hücresi değiştirilmedi", "B2 ұяшығы өзгертілмеді"],
  ],
  [
    { thing: "cells", act: "changed", range: [0, 1, 1, 1, 1], cause: "merged" },
    [
      "Ячейка B2 не изменена: другой пользователь объединил её с соседними",
      "Cell B2 wasn’t changed: another user merged it with others",
      "B2 hücresi değiştirilmedi: başka bir kullanıcı diğerleriyle birleştirdi",
      "B2 ұяшығы өзгертілмеді: басқа пайдаланушы көршілерімен біріктірді",
    ],
  ],
  [
    { thing: "cells", act: "changed", cause: "deleted" },
    [
      "Другой пользователь удалил ячейку, в которую вы писали",
      "Another user deleted the cell you were writing in",
      "Başka bir kullanıcı, yazdığınız hücreyi sildi",
      "Басқа пайдаланушы сіз жазып жатқан ұяшықты жойды",
    ],
  ],
  [
    { thing: "cells", act: "moved", cause: "moved" },
    [
      "Другой пользователь сдвинул или отсортировал вырезанные ячейки: вставится только их копия",
      "Another user moved or sorted some of the cells you cut: only a copy will be pasted",
      "Başka bir kullanıcı kestiğiniz hücreleri kaydırdı veya sıraladı: yalnızca kopyaları yapıştırılacak",
      "Басқа пайдаланушы сіз қиып алған ұяшықтарды жылжытты немесе сұрыптады: тек көшірмесі қойылады",
    ],
  ],
  [
    { thing: "cells", act: "added", cause: "deleted" },
    [
      "Вместо формул вставлены их значения: другой пользователь удалил ячейки, на которые они ссылаются",
      "Values were pasted in place of formulas: another user deleted the cells they refer to",
      "Formüllerin yerine değerleri yapıştırıldı: başka bir kullanıcı başvurdukları hücreleri sildi",
      "Формулалардың орнына мәндері қойылды: басқа пайдаланушы олар сілтейтін ұяшықтарды жойды",
    ],
  ],
  [
    { thing: "cells", act: "merged", range: [0, 1, 1, 2, 2] },
    [
      "Ячейки B2:C3 не объединены",
      "Cells B2:C3 weren’t merged",
      "B2:C3 hücreleri birleştirilmedi",
      "B2:C3 ұяшықтары біріктірілмеді",
    ],
  ],
  [
    { thing: "link", act: "added" },
    ["Ссылка не добавлена", "The link wasn’t added", "Bağlantı eklenmedi", "Сілтеме қосылмады"],
  ],
  [
    { thing: "cells", act: "sorted", way: "undo", range: [0, 0, 0, 6, 2] },
    [
      "Ячейки A1:C7: сортировку не удалось отменить",
      "Cells A1:C7: the sorting couldn’t be undone",
      "A1:C7 hücreleri: sıralama geri alınamadı",
      "A1:C7 ұяшықтары: сұрыптауды болдырмау мүмкін болмады",
    ],
  ],
  [
    { thing: "sheet", act: "renamed", way: "redo", name: "Plan", newName: "Fact" },
    [
      "Лист «Plan»: переименование не удалось повторить",
      "Sheet “Plan”: the renaming couldn’t be redone",
      "“Plan” sayfası: yeniden adlandırma yinelenemedi",
      "«Plan» парағы: атауын өзгертуді қайталау мүмкін болмады",
    ],
  ],
])("says of %j in all languages that it wasn't done, undone or redone", (edit, texts) => {
  // describeEdit takes no locale and uses the current one, so the locale has to be set before each
  // call.
  const seen = allowedLocales.map((locale) => {
    setLocale(locale);
    return describeEdit(edit);
  });
  // Comparing whole arrays also checks the number of locales: a language added to allowedLocales
  // fails every row until its text is added.
  expect(seen).toEqual(texts);
});
