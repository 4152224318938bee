/*
 * One private `dbus-daemon` plays both the system bus and the session bus. `MachinePower` listens
 * there through its real `dbus-monitor` processes, while `dbus-send` plays the login service and
 * the screen saver. Each signal sent must show up as the latest entry in `told`.
 */
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { expect, test, vi } from 'vitest';
import { createAnnouncer } from './announcer.ts';
import type { MachineNews } from './chromium/servicePage.ts';
import { MachinePower } from './machinePower.ts';

/**
 * The status is null if the program could not be started, so the test is skipped there too.
 */
const hasBus = spawnSync('dbus-daemon', ['--version']).status === 0;

test.skipIf(!hasBus)('passes on what the login service and the screen saver tell', async () => {
  const bus = spawn('dbus-daemon', ['--session', '--print-address', '--nofork'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  // The printed address ends with a line break, which must not get into the variables. They have
  // to be set before `start`, because the listeners inherit them.
  const [address] = await once(bus.stdout, 'data');
  vi.stubEnv('DBUS_SYSTEM_BUS_ADDRESS', String(address).trim());
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', String(address).trim());

  const power = new MachinePower();
  const told: string[] = [];
  power.onSuspend(() => told.push('suspend'));
  power.onResume(() => told.push('resume'));
  power.onScreenLocked(() => told.push('locked'));
  power.onScreenUnlocked(() => told.push('unlocked'));
  const onNews = createAnnouncer<MachineNews>();
  power.start({ onUsed: createAnnouncer() }, { onNews, onLost: createAnnouncer() });

  const prepareForSleep = [
    '/org/freedesktop/login1',
    'org.freedesktop.login1.Manager.PrepareForSleep',
  ];
  const activeChanged = ['/org/gnome/ScreenSaver', 'org.gnome.ScreenSaver.ActiveChanged'];
  const lockedHint = [
    '/org/freedesktop/login1/session/_32',
    'org.freedesktop.DBus.Properties.PropertiesChanged',
    'string:org.freedesktop.login1.Session',
  ];
  // The order matters: a resume is announced only after a suspend. The `unlocked` case also
  // carries `IdleHint,true`, which must be ignored.
  for (const [event, ...signal] of [
    ['locked', ...activeChanged, 'boolean:true'],
    ['unlocked', ...lockedHint, 'dict:string:boolean:IdleHint,true,LockedHint,false'],
    ['suspend', ...prepareForSleep, 'boolean:true'],
    ['resume', ...prepareForSleep, 'boolean:false'],
  ]) {
    // The listeners need a moment to reach the bus.
    await vi.waitFor(() => {
      execFileSync('dbus-send', ['--session', '--type=signal', ...signal]);
      expect(told.at(-1)).toBe(event);
    }, 20_000);
  }
  vi.unstubAllEnvs();
  bus.kill();
});
