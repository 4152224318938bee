/*
 * Runs the presenter against an in-memory desktop and checks what the client's display shows.
 * `beforeEach` makes a new desktop and starts a presenter that has no figures yet; tests that need
 * revealed figures then call `showOnTable`. The presenter's methods return before the desktop has
 * answered, so `settle` has to be awaited before the outcome of a request can be checked.
 */
import { beforeEach, expect, test } from 'vitest';
import { samplePayload } from '#window-bridge/testing/samplePayload.ts';
import { MemoryPresentation } from '../testing/memoryPresentation.ts';
import { chosenDisplayId, createPresenter, isRevealed } from './presenter.ts';

const next = { ...samplePayload, scenarioLabel: 'Spend 10% more' };
let desktop: MemoryPresentation;
let presenter: ReturnType<typeof createPresenter>;
let leave: () => void;

/** Waits until all requests are answered. */
const settle = () => new Promise((resolve) => setTimeout(resolve));
const seen = () => desktop.shown?.scenarioLabel ?? null;

beforeEach(async () => {
  desktop = new MemoryPresentation();
  presenter = createPresenter(desktop.api);
  leave = presenter.start();
  presenter.follow(null);
  await settle();
});

/**
 * Leaves the sample figures revealed on display 2. Following a payload only sends it: `revealedOn`
 * is still null, so the display stays blank until `toggleBlank` sets it and publishes again.
 */
async function showOnTable(): Promise<void> {
  presenter.selectDisplay('2');
  presenter.openDisplay();
  presenter.follow(samplePayload);
  await settle();
  expect(seen()).toBeNull();
  presenter.toggleBlank();
  await settle();
  expect(seen()).toBe(samplePayload.scenarioLabel);
}

test('the next figures take the place of the last by themselves, also when cards change fast', async () => {
  await showOnTable();
  presenter.follow(next);
  await settle();
  expect(seen()).toBe(next.scenarioLabel);

  // Nothing is awaited between these calls, so `samplePayload` is already replaced when its
  // publish is answered, and `publish` stops before it would unblank. `revealedOn` stays 2, which
  // is why `next` then appears without another toggle.
  for (const payload of [null, samplePayload, null]) presenter.follow(payload);
  await settle();
  expect([seen(), isRevealed(presenter.state)]).toEqual([null, true]);
  presenter.follow(next);
  await settle();
  expect(seen()).toBe(next.scenarioLabel);
});

// The first two cases clear `revealedOn` directly. In the last two the desktop reports display 1
// while `revealedOn` is still 2, so `take` clears it.
test.each([
  ['is blanked', () => presenter.toggleBlank()],
  ['is closed', () => presenter.closeDisplay()],
  ['moves to another display', () => presenter.selectDisplay('1')],
  ['loses its display', () => desktop.befall({ displayId: '1' })],
])('what %s while figures are worked out stays blank', async (_, happen) => {
  await showOnTable();
  presenter.follow(null);
  happen();
  await settle();
  presenter.follow(next);
  await settle();
  expect(seen()).toBeNull();
  expect(isRevealed(presenter.state)).toBe(false);
});

test('a display that went blank by itself waits for the adviser', async () => {
  await showOnTable();
  // The display keeps its id, so `take` alone would leave `revealedOn` set. `refresh` clears it
  // because the status turns blank while there are figures to show.
  desktop.befall({});
  await settle();
  presenter.follow(next);
  await settle();
  expect(seen()).toBeNull();
  presenter.toggleBlank();
  await settle();
  expect(seen()).toBe(next.scenarioLabel);
});

test('figures that the desktop refuses leave none of an earlier card behind', async () => {
  await showOnTable();
  const { publish } = desktop.api;
  desktop.api.publish = async () => {
    throw new Error('presentation: invalid payload');
  };
  // The refused publish makes the presenter blank the display, which removes the earlier card.
  // `revealedOn` survives, so the next accepted figures appear without a toggle.
  presenter.follow(next);
  await settle();
  expect([seen(), presenter.state.error]).toEqual([null, 'presentation: invalid payload']);
  desktop.api.publish = publish;
  presenter.follow(samplePayload);
  await settle();
  expect(seen()).toBe(samplePayload.scenarioLabel);
});

test('whoever leaves the meeting takes its figures along', async () => {
  await showOnTable();
  presenter.follow(null);
  presenter.follow(next);
  // Leaving sets the payload to null, so the pending answer for `next` can no longer unblank the
  // display.
  leave();
  await settle();
  expect(desktop.status).toMatchObject({ open: false, blank: true });
});

test('a late answer says nothing about how things are, and a refusal is told', async () => {
  const first = Promise.withResolvers<typeof desktop.status>();
  const { setFontScale } = desktop.api;
  desktop.api.setFontScale = (scale) => (scale === 125 ? first.promise : setFontScale(scale));
  // The scale 110 is not offered and sends no call, so 150 is the latest request. The answer for
  // 125 comes after it and is ignored.
  for (const scale of [125, 150, 110]) presenter.chooseFontScale(scale);
  first.resolve({ ...desktop.status, fontScale: 125 });
  await settle();
  expect(presenter.state.status?.fontScale).toBe(150);

  desktop.api.open = async () => {
    throw new Error('presentation: display unavailable');
  };
  presenter.openDisplay();
  await settle();
  expect(presenter.state.error).toBe('presentation: display unavailable');
  presenter.chooseFontScale(100);
  expect(presenter.state.error).toBeNull();
});

test('without a choice the primary display is the chosen one', async () => {
  expect(chosenDisplayId(presenter.state)).toBe('1');
  presenter.selectDisplay('2');
  // The window is still closed in the status that this returns, so the picked display is kept.
  presenter.chooseFontScale(125);
  await settle();
  expect(chosenDisplayId(presenter.state)).toBe('2');
  expect(chosenDisplayId({ ...presenter.state, displays: [] })).toBe('');
});
