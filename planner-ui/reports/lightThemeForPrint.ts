let lastPrint: Promise<unknown> = Promise.resolve();

/**
 * Runs a function that prints the window, in the light theme. Waits for earlier prints: otherwise
 * this one would take the light theme of an earlier print for the window's own, and restore it at
 * the end.
 */
export function withLightThemeForPrint<Result>(run: () => Promise<Result>): Promise<Result> {
  const printed = lastPrint.then(() => runInLight(run));
  lastPrint = printed.catch(() => {});
  return printed;
}

async function runInLight<Result>(run: () => Promise<Result>): Promise<Result> {
  const { dataset } = document.documentElement;
  const theme = dataset['theme'];
  dataset['theme'] = 'light';
  try {
    return await run();
  } finally {
    if (theme === undefined) delete dataset['theme'];
    else dataset['theme'] = theme;
  }
}
