import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

/** A signal that says yes or no, such as that the machine is about to sleep, or no longer is. */
export interface BusSignal {
  readonly member: string;
  readonly value: boolean;
}

/**
 * Listens to signals of the desktop's message bus for as long as this process runs. Without a bus,
 * or without the tool that reads it, none ever come.
 */
export function listenToBus(
  bus: 'system' | 'session',
  rules: readonly string[],
  take: (signal: BusSignal) => void,
): void {
  const monitor = spawn('sh', ['-c', MONITOR_UNTIL_ALONE, 'sh', `--${bus}`, ...rules], {
    stdio: ['pipe', 'pipe', 'ignore'],
    // In a group of its own: Ctrl+C in the terminal would end the shell and not the monitor.
    detached: true,
  });
  monitor.on('error', () => {});

  // A signal is a line that names it, and the values that it carries on the lines after that.
  let member = '';
  createInterface({ input: monitor.stdout }).on('line', (line) => {
    const named = /^signal .*; member=(\w+)$/.exec(line) ?? /^\s+string "(\w+)"$/.exec(line);
    if (named?.[1]) member = named[1];
    const value = /^\s+(?:variant\s+)?boolean (true|false)$/.exec(line);
    if (value) take({ member, value: value[1] === 'true' });
  });
}

/** However this process ends, its end of the pipe closes, and the shell reads on. */
const MONITOR_UNTIL_ALONE = 'dbus-monitor "$@" & read -r _; kill "$!"';
