const SIGNS = [
  // npm, of which some versions only stumble over a missing connection
  /Exit handler never called/,
  /\b(ENOTFOUND|EAI_AGAIN|ECONN\w+|ENETUNREACH|EHOSTUNREACH|ETIMEDOUT|ERR_SOCKET_TIMEOUT)\b/,
  // apt-get
  /Temporary failure resolving|Could not (resolve|connect)|Network is unreachable/,
];

/**
 * Why a download failed, in one sentence below what the program wrote that tried it.
 * @param {string} output
 */
export function explainFailure(output) {
  const isAboutConnection = SIGNS.some((sign) => sign.test(output));
  return isAboutConnection
    ? 'The download failed. Most likely this machine has no connection to the internet: connect it, then start again.'
    : 'The installation failed: see the messages above.';
}
