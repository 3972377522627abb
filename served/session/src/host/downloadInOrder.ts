/** How many downloads may run at once. */
const WINDOW_SIZE = 32;

/**
 * Downloads files beside each other and hands them on in their order. The first one comes alone, since nothing can be shown
 * without it. When one fails, or nobody wants more, the others are given up.
 */
export async function* downloadInOrder<Content>(
  fileNames: readonly string[],
  download: (fileName: string, signal: AbortSignal) => Promise<Content>,
  windowSize = WINDOW_SIZE,
): AsyncGenerator<Content> {
  const [first, ...others] = fileNames;
  if (first === undefined) return;
  const abort = new AbortController();
  const downloads: Promise<Content>[] = [];
  const startNext = () => {
    const fileName = others[downloads.length];
    if (fileName === undefined || abort.signal.aborted) return;
    const started = download(fileName, abort.signal);
    downloads.push(started);
    started.then(startNext, (error) => abort.abort(error));
  };
  try {
    const content = await download(first, abort.signal);
    for (let count = 0; count < windowSize; count++) startNext();
    yield content;
    for (let index = 0; index < others.length; index++) yield await downloads[index]!;
  } finally {
    abort.abort();
  }
}
