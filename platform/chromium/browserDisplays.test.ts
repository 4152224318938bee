import { expect, test } from 'vitest';
import { createAnnouncer } from '../announcer.ts';
import { BrowserDisplays } from './browserDisplays.ts';
import { DevtoolsSession } from './devtoolsConnection.ts';
import type { MachineNews } from './servicePage.ts';

const LAPTOP = {
  id: '60',
  label: 'eDP-1',
  left: 0,
  top: 0,
  width: 1440,
  height: 900,
  isPrimary: true,
};
const TELEVISION = {
  id: '71',
  label: '',
  left: 1440,
  top: 0,
  width: 1920,
  height: 1080,
  isPrimary: false,
};

test('tells what came, went and changed, once the new state can be read', async () => {
  let screenInfos = [LAPTOP];
  const browser = new DevtoolsSession(async () => ({ screenInfos }));
  const onNews = createAnnouncer<MachineNews>();
  const displays = new BrowserDisplays();
  await displays.start(browser, { onNews });

  const told: unknown[] = [];
  const tell = (what: string) => (display: { id: string }) =>
    told.push([what, display.id, displays.all.length, displays.primary.id]);
  displays.onAdded(tell('added'));
  displays.onRemoved(tell('removed'));
  displays.onMetricsChanged(tell('changed'));
  const change = async (screens: typeof screenInfos) => {
    screenInfos = screens;
    onNews.announce({ kind: 'displays' });
    onNews.announce({ kind: 'displays' });
    await expect.poll(() => told).not.toEqual([]);
    return told.splice(0);
  };

  expect(await change([LAPTOP, TELEVISION])).toEqual([['added', '71', 2, '60']]);
  expect(displays.all[1]).toEqual({
    id: '71',
    name: 'Display 2',
    bounds: { x: 1440, y: 0, width: 1920, height: 1080 },
  });
  expect(await change([LAPTOP, { ...TELEVISION, width: 1280, height: 720 }])).toEqual([
    ['changed', '71', 2, '60'],
  ]);
  expect(await change([{ ...TELEVISION, isPrimary: true }])).toEqual([
    ['removed', '60', 1, '71'],
    ['changed', '71', 1, '71'],
  ]);
});
