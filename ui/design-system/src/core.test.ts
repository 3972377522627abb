/*
 * Bundles the core entry point in memory and checks which external packages and output files
 * result.
 */
import { build } from "esbuild";
import { expect, test } from "vitest";

test("the core module loads no component library, icons and styles", async () => {
  const { metafile } = await build({
    entryPoints: ["ui/design-system/src/core.ts"],
    bundle: true,
    packages: "external",
    write: false,
    metafile: true,
    outdir: "unwritten",
  });
  const outputs = Object.values(metafile.outputs);
  expect(new Set(outputs.flatMap(({ imports }) => imports.map(({ path }) => path)))).toEqual(
    new Set(["@zorvy/i18n", "@zorvy/signals", "@zorvy/utils"]),
  );
  // An imported style sheet would add a second output, a CSS file.
  expect(outputs).toHaveLength(1);
});
