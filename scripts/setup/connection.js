const SIGNS = [
  // Some versions of npm, such as 10.9.2, report a missing connection only by this crash.
  /Exit handler never called/,
  /\b(ENOTFOUND|EAI_AGAIN|ECONN\w+|ENETUNREACH|EHOSTUNREACH|ETIMEDOUT|ERR_SOCKET_TIMEOUT)\b/,
  // The messages of apt-get.
  /Temporary failure resolving|Could not (resolve|connect)|Network is unreachable/,
];

/**
 * Returns a sentence for the user about a failed installation. It is shown below the output of the
 * installing program.
 * @param {string} output
 */
export function explainFailure(output) {
  const isAboutConnection = SIGNS.some((sign) => sign.test(output));
  return isAboutConnection
    ? 'The download failed. Most likely this machine has no connection to the internet: connect it, then start again.'
    : 'The installation failed: see the messages above.';
}
