const { stderr } = process;

/** @type {(() => void) | null} */
let endLine = null;

/** @param {string} sentence */
export function say(sentence) {
  endLine?.();
  stderr.write(`${sentence}\n`);
}

/**
 * Shows a last message to the user and ends the setup with exit code 1.
 * @param {string} sentence
 * @returns {never}
 */
export function stop(sentence) {
  say(sentence);
  process.exit(1);
}

/**
 * Shows what is going on and how far it is, in one line that is rewritten until the next message.
 * If the output does not go to a terminal, the line is written once, without the progress.
 * @param {string} what
 * @param {() => string} progress
 */
export function sayProgress(what, progress) {
  if (!stderr.isTTY) {
    say(`${what} …`);
    return;
  }
  endLine?.();
  const write = () => stderr.write(`\r\x1b[K${what} … ${progress()}`);
  write();
  const timer = setInterval(write, 500).unref();
  endLine = () => {
    clearInterval(timer);
    endLine = null;
    stderr.write(`\r\x1b[K${what} …\n`);
  };
}
