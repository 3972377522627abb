import type { HtmlTagDescriptor, Plugin, Rolldown } from "vite";

/**
 * Adds preload links for the editor that the page's entry imports. Otherwise, its files would only be requested after
 * the entry was loaded and run.
 */
export function preloadEditor(): Plugin {
  return {
    name: "zorvy:preload-editor",
    transformIndexHtml: {
      order: "post",
      handler(html, { bundle, chunk: entry }) {
        const chunkOf = (file: string) => bundle![file] as Rolldown.OutputChunk;
        const files = new Set(entry!.dynamicImports.filter((file) => isEditor(chunkOf(file))));
        for (const file of files) for (const imported of chunkOf(file).imports) files.add(imported);
        const styles = [...files].flatMap((file) => [...(chunkOf(file).viteMetadata?.importedCss ?? [])]);
        const links = (rel: string, wanted: string[]): HtmlTagDescriptor[] =>
          wanted
            .filter((file) => !html.includes(file))
            .map((file) => ({ tag: "link", attrs: { rel, crossorigin: true, href: `/${file}` }, injectTo: "head" }));
        return [...links("modulepreload", [...files]), ...links("stylesheet", styles)];
      },
    },
  };
}

function isEditor({ facadeModuleId }: Rolldown.OutputChunk): boolean {
  return /\/editor\/\w+\/src\/index\.ts$/.test(facadeModuleId ?? "");
}
