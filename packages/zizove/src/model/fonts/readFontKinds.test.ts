/*
 * Opens a file with a font table and checks the kind recorded for each family, where usable PANOSE
 * digits take precedence over family and pitch.
 */
import { expect, test } from "vitest";
import { openAndSave } from "../../testing/openAndSave.ts";

test("the font table of a file distinguishes serif, sans-serif and monospaced families", async () => {
  const font = (name: string, panose: string, family: string, pitch: string) =>
    `<w:font w:name="${name}"><w:panose1 w:val="${panose}"/><w:family w:val="${family}"/><w:pitch w:val="${pitch}"/></w:font>`;
  // The first pair isn't 2, so family and pitch decide.
  const unknown = "00000000000000000000";
  const fonts = [
    font("Frutiger 55 Roman", unknown, "swiss", "variable"),
    font("Sylfaen", "010A0502050306030303", "roman", "variable"),
    font("Avenir", "020B0503020203020204", "auto", "variable"),
    font("Baskerville", "02020502070401020303", "auto", "variable"),
    font("Letter Gothic", "020B0409020202030204", "swiss", "variable"),
    font("Terminal", unknown, "modern", "fixed"),
    font("Brush Script", "03060802040406070304", "script", "variable"),
    font("MyriadPro", unknown, "roman", "default"),
  ];
  let kinds: unknown;
  await openAndSave("<w:p/>", {
    parts: { fontTable: `<w:fonts>${fonts.join("")}<w:font w:name="Bare"/></w:fonts>` },
    change: ({ fontKinds }) => void (kinds = fontKinds),
  });
  // The second pair of Sylfaen, 0A, is 10 and still serif, whereas 0B is sans-serif. The fourth
  // pair of Letter Gothic, 09, outweighs "swiss". Brush Script, MyriadPro and Bare are absent
  // because neither source gives a kind.
  expect(kinds).toEqual({
    "Frutiger 55 Roman": "sans-serif",
    Sylfaen: "serif",
    Avenir: "sans-serif",
    Baskerville: "serif",
    "Letter Gothic": "monospace",
    Terminal: "monospace",
  });
});
