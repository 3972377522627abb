import { copyFileSync, mkdirSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { DrivenApplication } from "@zorvy/main/testing";

/** Lets the running application open every text document of a folder and save it unchanged: saves FROM TO [NAME...]. */
export default async function saves([from, to, ...wanted]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- saves FROM TO [NAME...]");
  mkdirSync(to, { recursive: true });
  const application = await DrivenApplication.start();
  for (const name of readdirSync(from)) {
    if (!/\.docx$/i.test(name) || (wanted.length && !wanted.some((word) => name.includes(word)))) continue;
    rmSync(join(to, name), { force: true });
    // Whatever the application does, the original stays as it is.
    const copy = join(application.folder, name);
    copyFileSync(join(from, name), copy);
    const opened = await application.open(copy);
    if (!opened.ok) {
      console.log(`refused  ${name}: ${opened.error}`);
      continue;
    }
    const saved = await application.saveAs(opened.payload, join(to, name));
    console.log(saved.ok ? `saved    ${name}` : `FAILED   ${name}: ${saved.error}`);
    if (!saved.ok) process.exitCode = 1;
    await opened.payload.close();
  }
}
