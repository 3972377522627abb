import { mkdirSync, readdirSync, readFileSync, renameSync, rmdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { RecentDocuments } from "./RecentDocuments.ts";

const other = `
  <bookmark href="file:///home/b.docx" added="1" modified="1" visited="1">
    <info>
      <metadata owner="http://freedesktop.org">
        <bookmark:applications>
          <bookmark:application name="gedit" exec="&apos;gedit %u&apos;" modified="1" count="1"/>
        </bookmark:applications>
      </metadata>
    </info>
  </bookmark>`;

test("documents are added at the end of the desktop's list, and removed without changing those of other programs", async () => {
  const path = join(temporaryFolder(), "share/recently-used.xbel");
  const recent = new RecentDocuments(path, "editor", ["/opt/my editor"]);
  const addresses = () => [...readFileSync(path, "utf8").matchAll(/href="([^"]*)"/g)].map(([, href]) => href);

  await Promise.all([recent.add("/home/a & b.docx"), recent.add("/home/b.docx"), recent.add("/home/a & b.docx")]);
  expect(addresses()).toEqual(["file:///home/b.docx", "file:///home/a%20&amp;%20b.docx"]);
  expect(readFileSync(path, "utf8")).toContain('type="application/vnd.openxmlformats');
  expect(readFileSync(path, "utf8")).toContain("&quot;/opt/my editor&quot; %f");

  writeFileSync(path, `<xbel version="1.0">${other}\n</xbel>\n`);
  await recent.add("/home/b.docx");
  await recent.add("/home/c.docx");
  await recent.clear();
  expect(addresses()).toEqual(["file:///home/b.docx"]);
  expect(readFileSync(path, "utf8")).toContain("gedit");
});

test("an unreadable list is left unchanged", async () => {
  const folder = temporaryFolder();
  const path = join(folder, "recently-used.xbel");
  const recent = new RecentDocuments(path, "editor", ["editor"]);
  await recent.add("/home/a.docx");
  const list = readFileSync(path, "utf8");
  renameSync(path, join(folder, "aside"));
  mkdirSync(path);
  await expect(recent.add("/home/b.docx")).rejects.toThrow();
  rmdirSync(path);
  renameSync(join(folder, "aside"), path);
  expect([readFileSync(path, "utf8"), readdirSync(folder)]).toEqual([list, ["recently-used.xbel"]]);
});
