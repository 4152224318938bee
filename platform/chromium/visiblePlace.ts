import type { Protocol } from 'devtools-protocol';
import type { Bounds, Size, WindowOptions } from '../windows.ts';

type Screen = Protocol.Emulation.ScreenInfo;

/**
 * Returns bounds in which the whole window is visible. A window that would be cut off, for example
 * because its position was chosen on a larger display, moves onto the display that shows most of
 * it, or else onto the primary one, and shrinks if it is too large. A window without a position is
 * centered on the primary display.
 */
export function visiblePlace(wanted: WindowOptions['bounds'], screens: readonly Screen[]): Bounds {
  const { x, y, width, height } = wanted;
  const primary = screens.find(({ isPrimary }) => isPrimary) ?? screens[0];
  if (!primary) return { x: x ?? 0, y: y ?? 0, width, height };
  if (x === undefined || y === undefined) return centred(wanted, usableArea(primary));

  const bounds = { x, y, width, height };
  const seen = screens.map((screen) => overlap(bounds, wholeArea(screen)));
  // A window may well lie across two displays.
  const isWhole = seen.reduce((sum, area) => sum + area, 0) >= width * height;
  if (isWhole) return bounds;
  const most = Math.max(...seen);
  const home = (most > 0 && screens[seen.indexOf(most)]) || primary;
  return within(bounds, usableArea(home));
}

function centred(size: Size, area: Bounds): Bounds {
  const { width, height } = within({ ...area, ...size }, area);
  const x = area.x + Math.round((area.width - width) / 2);
  const y = area.y + Math.round((area.height - height) / 2);
  return { x, y, width, height };
}

function within(bounds: Bounds, area: Bounds): Bounds {
  const width = Math.min(bounds.width, area.width);
  const height = Math.min(bounds.height, area.height);
  const x = Math.min(Math.max(bounds.x, area.x), area.x + area.width - width);
  const y = Math.min(Math.max(bounds.y, area.y), area.y + area.height - height);
  return { x, y, width, height };
}

function overlap(a: Bounds, b: Bounds): number {
  const across = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const down = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return Math.max(across, 0) * Math.max(down, 0);
}

function wholeArea({ left, top, width, height }: Screen): Bounds {
  return { x: left, y: top, width, height };
}

/** The display's area without the desktop's own bars. */
function usableArea({ availLeft, availTop, availWidth, availHeight }: Screen): Bounds {
  return { x: availLeft, y: availTop, width: availWidth, height: availHeight };
}
