/*
 * Drives the application through the fields tab. A document with a valid and a faulty field is
 * opened, its fields are evaluated, and the tab must explain the fault and mark its place. Then
 * the sandbox gets an instruction with an incomplete context, whose complaint must appear, and
 * with a corrected one, which must give a result.
 */
import { DeveloperTools } from "@zorvy/desktop";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenApplication, DrivenDocument, packBody } from "@zorvy/main/testing";
import { expect, test } from "vitest";

const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * The instruction goes into the attribute unescaped, so it must not contain double quotes, "&" or
 * "<".
 */
const field = (instruction: string) =>
  `<w:p>${run("page")}<w:fldSimple w:instr="${instruction}">${run("7")}</w:fldSimple></w:p>`;

test.skipIf(findWindowProblem())(
  "the fields tab shows what is wrong with a field and evaluates instructions",
  async () => {
    const application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    const bytes = packBody(field("PAGE \\* roman") + field("PAGE \\* lost"));
    const window = await DrivenDocument.of(await application.openFile("fields.docx", bytes));
    await window.choose("help", "toggleDevtools");
    await window.click('.zrv-devtools-launchers [aria-label="Document Tree"]');
    await window.click('[data-testid="quarvel.fields.view"]');

    await window.clickAt("pa|ge");
    // F9 updates the fields in the selection, which gives the tab evaluations to list.
    await window.press("Mod+KeyA", "F9");
    const lines = () => window.textOf(".zrv-devtools-fields search ul");
    await expect.poll(lines).toContain("PAGE\\* lost");
    // The backslash is escaped twice, once for the JavaScript string and once for the CSS
    // selector.
    await window.click('[title^="PAGE \\\\* lost · "]');
    expect(await window.textOf(".zrv-devtools-fields section > ul")).toBe(
      'invalidSwitchArgument \\*: Неверный аргумент ключа. Аргумент: "lost".',
    );
    expect(await window.textOf(".zrv-devtools-fields code > [data-tone=danger]")).toBe("\\* lost");

    await window.click(".zrv-devtools-fields > header > :nth-child(2)");
    // Selecting everything first makes the inserted text replace what the area held.
    const write = async (area: string, text: string) => {
      await window.click(`.zrv-devtools-fields ${area} textarea`);
      await window.press("Mod+KeyA");
      await window.insertText(text);
    };
    await write("form > :nth-child(1)", "PAGEREF there");
    await write("form > :nth-child(2)", '{"bookmarks": {"there": {"kind": "success"}}}');
    await window.click(".zrv-devtools-fields [type=submit]");
    const complaint = () => window.textOf(".zrv-devtools-fields .tessel-alert");
    await expect.poll(complaint).toBe("context.bookmarks.there.pageNumber: required for success");
    await write("form > :nth-child(2)", '{"bookmarks": {"there": {"kind": "success", "pageNumber": 12}}}');
    // Enter in a textarea would only add a line, so Tab moves the focus out of it first.
    await window.press("Tab", "Enter");
    await expect.poll(() => window.textOf(".zrv-devtools-fields section")).toMatch(/Вычислено.*PAGEREF there.*"12"/);
  },
);
