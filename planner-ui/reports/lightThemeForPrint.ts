let lastPrint: Promise<unknown> = Promise.resolve();

/**
 * Does what prints the window, in the light theme. One after the other: a second print would take the
 * first one's theme for the window's own, and leave it behind.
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
