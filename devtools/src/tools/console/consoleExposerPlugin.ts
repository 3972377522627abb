import { definePlugin, type Plugin } from "../../host/Plugin.ts";

interface Exposed {
  /** The genitive for the plugin's description, such as "документа". */
  subject: string;
  values: Readonly<Record<string, unknown>>;
  /** Loads values that the window or web page doesn't load otherwise. */
  loadMore?(): Promise<Readonly<Record<string, unknown>>>;
}

/** Makes services available in the console. */
export function consoleExposerPlugin({ subject, values, loadMore }: Exposed): Plugin {
  const id = "core.console";
  return definePlugin({
    id,
    meta: {
      title: "Console Exposer",
      description: `Сторы, менеджеры и сервисы ${subject} в \`devtools\` — для отладки из консоли.`,
      order: 250,
    },
    async init({ expose }) {
      const exposeAll = (values: Exposed["values"]) => {
        for (const [name, value] of Object.entries(values)) expose(name, value);
      };
      exposeAll(values);
      try {
        if (loadMore) exposeAll(await loadMore());
      } catch (error) {
        console.error(`[devtools] ${id}: failed to load lazy console values:`, error);
      }
    },
  });
}
