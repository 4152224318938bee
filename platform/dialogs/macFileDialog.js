// @ts-nocheck: the script host of macOS has names of its own.

// Asks the question that FILE_QUESTION describes. The host writes out what `run` returns: the
// chosen path, or nothing.

// biome-ignore lint/correctness/noUnusedVariables: the script host calls it by this name.
function run() {
  const question = $.NSProcessInfo.processInfo.environment.objectForKey('FILE_QUESTION');
  const { choose, title, filters, folder, name } = JSON.parse(question.js);
  const app = Application.currentApplication();
  app.includeStandardAdditions = true;
  app.activate();
  const options = { withPrompt: title, defaultLocation: Path(folder) };
  const ofType = filters.flatMap(({ extensions }) => extensions);
  try {
    if (choose === 'folder') return String(app.chooseFolder(options));
    if (choose === 'new file') return String(app.chooseFileName({ ...options, defaultName: name }));
    return String(app.chooseFile(ofType.length > 0 ? { ...options, ofType } : options));
  } catch (error) {
    const wasCanceled = error.errorNumber === -128;
    if (wasCanceled) return '';
    throw error;
  }
}
