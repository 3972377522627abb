/*
 * Checks date functions through complete formulas, so the conversion from serial numbers and back
 * is covered as well. The first table needs no cells, the second has a list of holidays in A1:A4,
 * and the last test repeats a few calculations in a workbook that counts from 1904.
 */
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

// Serial number 60 is 29 February 1900, which spreadsheets treat as a real day. Years below 1900
// are added to 1900, so 1899 means 3799. `NOW()-TODAY()` is 0.5 only if the clock of the test
// calculation stands at noon.
it.each([
  ["=DATE(2024,2,30)", 45_352],
  ["=DATE(108,1,2)", 39_449],
  ["=DATE(1900,2,29)", 60],
  ["=DATE(1900,3,0)", 60],
  ["=DATE(2024,14,-1)", 45_687],
  ["=DATE(1899,12,31)", 693_962],
  ["=DATE(-1,1,1)", "#NUM!"],
  ["=DATE(10000,1,1)", "#NUM!"],
  ["=DAY(60)&MONTH(60)&YEAR(60)", "2921900"],
  ["=DAY(0)&MONTH(0)&YEAR(0)", "011900"],
  ["=YEAR(-1)", "#NUM!"],
  ["=MONTH(45000.9)", 3],
  ["=WEEKDAY(1)&WEEKDAY(45000,2)&WEEKDAY(45000,3)&WEEKDAY(45000,13)", "1321"],
  ["=WEEKDAY(1,4)", "#NUM!"],
  ["=WEEKNUM(DATE(2023,1,1))&WEEKNUM(DATE(2023,1,1),2)&WEEKNUM(DATE(2023,1,2),2)", "112"],
  ["=WEEKNUM(DATE(2012,3,9),21)", 10],
  ["=ISOWEEKNUM({44197,44561,45292})", [[53, 52, 1]]],
  ["=EDATE(DATE(2024,1,31),1)", 45_351],
  ["=EDATE(DATE(2024,3,31),-1.9)", 45_351],
  ["=EOMONTH(DATE(2024,1,31),1)", 45_351],
  ["=EOMONTH(1,-1)", 0],
  ["=HOUR(0.9999999)&MINUTE(0.52)&SECOND(0.52)", "02848"],
  ["=TIME(27,-1,60)", 0.125],
  ["=TIME(0,0,-1)", "#NUM!"],
  ["=NOW()-TODAY()", 0.5],
  ['=DATEDIF(DATE(2001,6,15),DATE(2003,3,1),"y")', 1],
  ['=DATEDIF(DATE(2001,6,15),DATE(2003,3,1),"m")', 20],
  ['=DATEDIF(DATE(2001,6,15),DATE(2003,3,1),"ym")', 8],
  ['=DATEDIF(DATE(2001,6,15),DATE(2003,3,1),"md")', 14],
  ['=DATEDIF(DATE(2001,6,1),DATE(2002,8,15),"yd")', 75],
  ['=DATEDIF(2,1,"d")', "#NUM!"],
  ["=DAYS(DATE(2024,3,1),DATE(2024,2,1))", 29],
  ["=DAYS360(DATE(2011,1,30),DATE(2011,2,1))", 1],
  ["=DAYS360(DATE(2011,1,1),DATE(2011,12,31))", 360],
  ["=DAYS360(DATE(2011,1,1),DATE(2011,12,31),TRUE)", 359],
  ["=YEARFRAC(DATE(2012,1,1),DATE(2012,7,30))", 209 / 360],
  ["=YEARFRAC(DATE(2012,7,30),DATE(2012,1,1),1)", 211 / 366],
  ["=YEARFRAC(DATE(2011,6,1),DATE(2014,6,1),1)", 1096 / 365.25],
  ["=YEARFRAC(1,2,5)", "#NUM!"],
])("%s returns the right value", (formula, value) => {
  expect(calculate(formula)).toEqual(value);
});

// The holidays in A1:A4 lower the count from 110 to 107: three are dates on workdays and the empty
// cell is ignored. A week without workdays gives a count of 0, but is an error when a workday is
// sought.
it.each([
  ["=NETWORKDAYS(DATE(2012,10,1),DATE(2013,3,1))", 110],
  ["=NETWORKDAYS(DATE(2012,10,1),DATE(2013,3,1),A1:A4)", 107],
  ["=NETWORKDAYS(DATE(2013,3,1),DATE(2012,10,1))", -110],
  ["=NETWORKDAYS.INTL(DATE(2006,1,1),DATE(2006,2,1),7,{38719,38733})", 22],
  ['=NETWORKDAYS.INTL(DATE(2006,1,1),DATE(2006,2,1),"0010001")', 22],
  ['=NETWORKDAYS.INTL(1,9,"1111111")', 0],
  ['=NETWORKDAYS.INTL(1,9,"x")', "#VALUE!"],
  ["=WORKDAY(DATE(2008,10,1),151)", 39_933],
  ["=WORKDAY(DATE(2008,10,1),-1)", 39_721],
  ["=WORKDAY.INTL(DATE(2012,1,1),30,0)", "#NUM!"],
  ["=WORKDAY.INTL(DATE(2012,1,1),90,11)", 41_013],
  ['=WORKDAY.INTL(1,1,"1111111")', "#VALUE!"],
  ["=WORKDAY(1,-5)", "#NUM!"],
])("days off are skipped in %s", (formula, value) => {
  expect(calculate(formula, { A1: [[41_235], [41_247], [null], [41_295]] })).toEqual(value);
});

it("days are counted from 1904 if the workbook does", () => {
  // Serial number 0 is Friday, 1 January 1904 here, so the next workday is Monday with number 3.
  const cells = { A1: 0 };
  for (const [formula, value] of [
    ["=YEAR(A1)&MONTH(A1)&DAY(A1)&WEEKDAY(A1)", "1904116"],
    ["=DATE(1904,1,2)", 1],
    ["=DATE(1903,1,2)", "#NUM!"],
    ["=WORKDAY(A1,1)", 3],
    ["=EDATE(A1,1)", 31],
  ] as const) {
    // The formula is passed as the message, as a failure in this loop wouldn't show otherwise
    // which case it was.
    expect(calculate(formula, cells, { date1904: true }), formula).toBe(value);
  }
});
