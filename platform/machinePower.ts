/*
 * Three sources meet here: signals of the Linux message bus, presence news from the service page,
 * and regular looks at `IdleTime`, which notice a sleep afterwards. They are turned into
 * announcements of sleep and screen lock, and into the idle time. `start` connects the sources, so
 * the announcers need their listeners before it.
 */
import { createAnnouncer } from './announcer.ts';
import type { BrowserWindows } from './chromium/browserWindows.ts';
import type { ServicePage } from './chromium/servicePage.ts';
import { IdleTime } from './idleTime.ts';
import { type BusSignal, listenToBus } from './linux/busSignals.ts';
import type { Power } from './system.ts';

const LOOK_INTERVAL_MS = 5_000;

/**
 * The second rule lets through property changes of all login sessions, whatever the property.
 * `#takeSignal` picks out `LockedHint`.
 */
const LOGIN_SIGNALS = [
  `type='signal',interface='org.freedesktop.login1.Manager',member='PrepareForSleep'`,
  `type='signal',interface='org.freedesktop.DBus.Properties',path_namespace='/org/freedesktop/login1/session'`,
];
const SCREEN_SAVER_SIGNALS = [`type='signal',member='ActiveChanged'`];

/**
 * Sleep, screen lock and idle time of the machine. `onSuspend` is announced on Linux only.
 * Elsewhere this process learns of a sleep only afterwards, and misses one that lasts less than
 * about half a minute.
 */
export class MachinePower implements Power {
  readonly #idleTime = new IdleTime();
  /**
   * True from a suspend signal until the wake-up is announced, so that a wake-up noticed by
   * `#look` is not announced again by the signal.
   */
  #isAsleep = false;

  readonly onSuspend = createAnnouncer<void>();
  readonly onResume = createAnnouncer<void>();
  readonly onScreenLocked = createAnnouncer<void>();
  readonly onScreenUnlocked = createAnnouncer<void>();

  idleSeconds(): number {
    this.#look();
    return this.#idleTime.seconds;
  }

  start(
    { onUsed }: Pick<BrowserWindows, 'onUsed'>,
    { onNews, onLost }: Pick<ServicePage, 'onNews' | 'onLost'>,
  ): void {
    // `unref` keeps this timer from holding the process open.
    setInterval(() => this.#look(), LOOK_INTERVAL_MS).unref();
    onUsed(() => this.#idleTime.windowWasUsed());
    onLost(() => this.#idleTime.desktopFellSilent());
    // News repeats the current state, so only a change is announced: false, true, true, false
    // gives one lock and one unlock. Bus signals do not touch this variable.
    let wasScreenLocked = false;
    onNews((news) => {
      if (news.kind !== 'presence') return;
      this.#look();
      this.#idleTime.desktopTold(news.isPresent);
      if (news.isScreenLocked !== wasScreenLocked) this.#tellScreenLock(news.isScreenLocked);
      wasScreenLocked = news.isScreenLocked;
    });
    if (process.platform !== 'linux') return;
    listenToBus('system', LOGIN_SIGNALS, (signal) => this.#takeSignal(signal));
    listenToBus('session', SCREEN_SAVER_SIGNALS, (signal) => this.#takeSignal(signal));
  }

  #look(): void {
    if (this.#idleTime.look()) this.#wakeUp();
  }

  #takeSignal({ member, value }: BusSignal): void {
    if (member === 'LockedHint' || member === 'ActiveChanged') this.#tellScreenLock(value);
    if (member !== 'PrepareForSleep') return;
    // Looking first settles a sleep that is already over. If `#look` announces the wake-up, it
    // clears `#isAsleep`, and the branch for a false value then stays silent.
    this.#look();
    if (value) {
      this.#isAsleep = true;
      this.onSuspend.announce();
    } else if (this.#isAsleep) {
      this.#wakeUp();
    }
  }

  #wakeUp(): void {
    this.#isAsleep = false;
    this.onResume.announce();
  }

  #tellScreenLock(isLocked: boolean): void {
    (isLocked ? this.onScreenLocked : this.onScreenUnlocked).announce();
  }
}
