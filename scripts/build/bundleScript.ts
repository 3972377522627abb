import { type BuildOptions, build } from "esbuild";

/** Bundles a module and its imports to a single script. `files` are its source files. */
export async function bundleScript(entry: string, options?: BuildOptions): Promise<{ text: string; files: string[] }> {
  const { outputFiles, metafile } = await build({
    ...options,
    entryPoints: [entry],
    bundle: true,
    write: false,
    metafile: true,
    minify: true,
    format: "iife",
    target: "chrome120",
    define: { "process.env.NODE_ENV": '"production"' },
  });
  return { text: outputFiles[0]!.text.trim(), files: Object.keys(metafile.inputs) };
}
