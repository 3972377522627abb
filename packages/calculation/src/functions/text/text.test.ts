import { setLocale } from "@zorvy/i18n";
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

/**
 * Fills A1:C2 and leaves A2 empty, which shows whether a function skips an empty cell or treats it
 * as empty text.
 */
const CELLS = {
  A1: [
    ["Да", 1.5, true],
    [null, "нет", -2],
  ],
};

// Fractions of counts are cut off, not rounded: `LEFT("текст",2.9)` gives "те", and with "ст" and
// "екс" the row expects "тестекс". `REPT("ab",20000)` would have 40,000 characters, more than the
// limit of 32,767. The replacement "$&" must stay literal, although `replace` in JavaScript would
// insert the match for it.
it.each([
  ['=LEFT("текст",2.9)&RIGHT("текст",2)&MID("текст",2,3)', "тестекс"],
  ['=LEFT("a",-1)', "#VALUE!"],
  ['=MID("a",0,1)', "#VALUE!"],
  ['=MID("abc",9,1)&"."', "."],
  ["=LEN(B1)&LEN(C1)&LEN(A2)", "340"],
  ['=REPLACE("ABCDEFG",2.3,3.9,"xx")', "AxxEFG"],
  ['=SUBSTITUTE("a-b-c","-","$&")', "a$&b$&c"],
  ['=SUBSTITUTE("a-b-c","-","+",2)', "a-b+c"],
  ['=SUBSTITUTE("a-b-c","-","+",0)', "#VALUE!"],
  ['=SUBSTITUTE("abc","","x")', "abc"],
  ['=FIND("B","abB")&FIND("","ab",3)', "33"],
  ['=FIND("","ab",4)', "#VALUE!"],
  ['=SEARCH("b?d","aBcBd",3)', "#VALUE!"],
  ['=SEARCH("B?b","aBcBd")&SEARCH("~?","a?")&SEARCH("a*d","xabcd")', "222"],
  ['=TRIM("  a   b ")&"|"', "a b|"],
  ['=PROPER("иван о\'коннор-76ой")', "Иван О'Коннор-76Ой"],
  ['=REPT("ab",2.9)', "abab"],
  ['=REPT("ab",20000)', "#VALUE!"],
  ['=EXACT("a","A")', false],
  ["=T(A1)&T(B1)&T(C1)", "Да"],
  ['=CHAR(65)&CODE("я")&CODE("é")&UNICODE("я")&UNICHAR(1103)', "A632331103я"],
  ["=CHAR(256)", "#VALUE!"],
  ["=UNICHAR(55296)", "#VALUE!"],
  ['=CLEAN("a"&CHAR(10)&"b")', "ab"],
  ['=ENCODEURL("а (b)")', "%D0%B0%20%28b%29"],
  ['=ASC("Ａｂ　ガ")', "Ab ｶﾞ"],
  ["=CONCATENATE(A1,B1,C1,A2)", "Да1.5TRUE"],
  ["=CONCAT(A1:C2,1)", "Да1.5TRUEнет-21"],
  ["=CONCAT(1/0,A1)", "#DIV/0!"],
  ['=TEXTJOIN({"-","+"},FALSE,A1:C2)', "Да-1.5+TRUE-+нет--2"],
  ['=TEXTJOIN(", ",TRUE,A1:C2,"")', "Да, 1.5, TRUE, нет, -2"],
  ['=TEXTJOIN("",FALSE,A:A)', "Да"],
  ['=TEXTBEFORE("a-b+c-d",{"-","+"},2)&TEXTAFTER("a-b-c","-",-1)', "a-bc"],
  ['=TEXTBEFORE("aXb","x",,1)&TEXTAFTER("abc","x",,,1)&"|"', "a|"],
  ['=TEXTBEFORE("abc","x")', "#N/A"],
  ['=TEXTBEFORE("abc","x",,,,"-")', "-"],
  [
    '=TEXTSPLIT("a=1;b","=",";")',
    [
      ["a", "1"],
      ["b", "#N/A"],
    ],
  ],
  ['=TEXTSPLIT("a,,b",,",",TRUE)', [["a"], ["b"]]],
  ['=ARRAYTOTEXT({1,"a";TRUE,#N/A},1)', '{1,"a";TRUE,#N/A}'],
  ["=ARRAYTOTEXT(A1:B2)", "Да, 1.5, , нет"],
  ['=VALUETOTEXT("a""b",1)&VALUETOTEXT(#REF!)', '"a""b"#REF!'],
])("%s returns the right value", (formula, value) => {
  expect(calculate(formula, CELLS)).toEqual(value);
});

// `NUMBERVALUE("3.5%%")` divides by 100 twice and gives 0.00035, but a Russian calculation expects
// a decimal comma and refuses the point.
it.each([
  ['=TEXT(45366,"ДД.ММ.ГГГГ")', "15.03.2024", "15.03.2024"],
  ['=TEXT("1234",0)&TEXT("abc","0.0")&TEXT(TRUE,0)', "1234abcTRUE", "1234abcИСТИНА"],
  ['=TEXT(-1,"yyyy")', "#VALUE!", "#VALUE!"],
  ["=FIXED(1234.567,1)", "1,234.6", "1\u00a0234,6"],
  ["=FIXED(1234.567,-2,TRUE)", "1200", "1200"],
  ["=DOLLAR(-1234.5)", "($1,234.50)", "-1\u00a0234,50 ₽"],
  ['=VALUE("15%")+VALUE(" 2 ")', 2.15, 2.15],
  ["=VALUE(TRUE)", "#VALUE!", "#VALUE!"],
  ['=DATEVALUE("2024-03-15 12:00")', 45_366, 45_366],
  ['=DATEVALUE("5")', "#VALUE!", "#VALUE!"],
  ['=TIMEVALUE("2024-03-15 12:00")', 0.5, 0.5],
  ['=NUMBERVALUE("2.500,27%",",",".")', 25.0027, 25.0027],
  ['=NUMBERVALUE("3.5%%")', 0.00035, "#VALUE!"],
  ['=NUMBERVALUE("")', 0, 0],
  ["=CHAR(192)", "À", "А"],
  ["=1.5&CONCAT(TRUE,2.5)", "1.5TRUE2.5", "1,5ИСТИНА2,5"],
])("%s uses the number format of the user's language", (formula, english, russian) => {
  expect(calculate(formula)).toBe(english);
  expect(calculate(formula, {}, { locale: "ru" })).toBe(russian);
});

// Turkish pairs "İ" with "i" and "I" with "ı". `SUMIF` therefore adds both spellings of İzmir, 100
// + 50 = 150, while English finds only the 50 of "izmir".
it.each([
  ['=UPPER("istanbul ısı")', "ISTANBUL ISI", "İSTANBUL ISI"],
  ['=LOWER("ISPARTA")', "isparta", "ısparta"],
  ['=PROPER("izmir ILI")', "Izmir Ili", "İzmir Ilı"],
  ["=A1=UPPER(A1)", true, true],
  ['=SUMIF(A1:A4,"izmir",B1:B4)', 50, 150],
  ['=COUNTIF(A1:A4,"*ZMİR")', 0, 2],
  ['=DSUM(D1:E3,"ADI",G1:G2)', "#VALUE!", 7],
  ['=MATCH("ısparta",A1:A4,0)', "#N/A", 2],
  ['=VLOOKUP("İZMİR",A1:B4,2,FALSE)', "#N/A", 100],
  ['=XLOOKUP("*MİR",A1:A4,B1:B4,0,2,-1)', 0, 50],
  ['=SEARCH("ZMİ","izmir")', "#VALUE!", 2],
  ['=TEXTAFTER("5 ADIM kaldı","adım",,1)', "#N/A", " kaldı"],
  ["=ROWS(UNIQUE(A1:A4))", 4, 3],
  ['=CONCAT(SORT({"ısı";"çay";"IRK";"cuma";"iz"}))', "çaycumaIRKizısı", "cumaçayIRKısıiz"],
] as const)("%s uses the letter case and order of English or Turkish", (formula, english, turkish) => {
  const cells = {
    A1: [
      ["İzmir", 100],
      ["Isparta", 200],
      ["ankara", 300],
      ["izmir", 50],
    ],
    D1: [
      ["adı", "x"],
      [7, 0],
      [8, 0],
    ],
    G1: [["Adı"], [7]],
  };
  // The global locale has to be set before each calculation, because the `locale` option of
  // `calculate` doesn't change it.
  setLocale("en");
  expect(calculate(formula, cells)).toBe(english);
  setLocale("tr");
  expect(calculate(formula, cells, { locale: "tr" })).toBe(turkish);
  setLocale("ru");
});
