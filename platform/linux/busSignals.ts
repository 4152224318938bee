import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

/** A signal with a yes-or-no value, for example whether the machine is about to sleep. */
export interface BusSignal {
  readonly member: string;
  readonly value: boolean;
}

/**
 * Listens to signals of the desktop's message bus for as long as this process runs. Without a bus,
 * or without `dbus-monitor`, `take` is never called.
 */
export function listenToBus(
  bus: 'system' | 'session',
  rules: readonly string[],
  take: (signal: BusSignal) => void,
): void {
  const monitor = spawn('sh', ['-c', MONITOR_UNTIL_ALONE, 'sh', `--${bus}`, ...rules], {
    stdio: ['pipe', 'pipe', 'ignore'],
    // Gives the shell a process group of its own. Otherwise Ctrl+C in the terminal would end the
    // shell but not `dbus-monitor`.
    detached: true,
  });
  monitor.on('error', () => {});

  // `dbus-monitor` prints the signal's name in one line, and its values in the lines that follow.
  let member = '';
  createInterface({ input: monitor.stdout }).on('line', (line) => {
    const named = /^signal .*; member=(\w+)$/.exec(line) ?? /^\s+string "(\w+)"$/.exec(line);
    if (named?.[1]) member = named[1];
    const value = /^\s+(?:variant\s+)?boolean (true|false)$/.exec(line);
    if (value) take({ member, value: value[1] === 'true' });
  });
}

/**
 * Runs `dbus-monitor` until this process ends, in whatever way: the pipe closes then, and `read`
 * returns.
 */
const MONITOR_UNTIL_ALONE = 'dbus-monitor "$@" & read -r _; kill "$!"';
