import type { MessageSender, Messages } from '#platform/messages.ts';
import type { Handlers, RequestRow } from '#window-bridge/channelTable.ts';
import { DESKTOP_API_KEY, DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { windowLockChannels } from '#window-bridge/inactivityLockApi.ts';
import { CLIENT_PRESENTATION_CHANNELS } from '#window-bridge/presentationApi.ts';
import { PLANNER_SCHEME } from '../planner-serving/appProtocol.ts';
import { getPresentationWindow, getPrimaryWindow } from '../windows/registry.ts';

interface TrustedOptions<Table> {
  /** The methods that no window but the primary one may call. */
  readonly primaryOnly?: readonly (keyof Handlers<Table, MessageSender>)[];
  /** Throws for a sender that may call no method of this table. */
  readonly checkSender?: (sender: MessageSender) => void;
}

/** The only channels on which `handleTrusted` answers the window on the client's display. */
const CLIENT_CHANNELS: ReadonlySet<string> = new Set(
  [CLIENT_PRESENTATION_CHANNELS.ready, ...Object.values(windowLockChannels)].map(
    ({ channel }) => channel,
  ),
);

/**
 * Answers the requests of a table for frames of the program's own pages, and for no others. A
 * handler gets only values that its method's schemas accept.
 */
export function handleTrusted<Table extends object>(
  messages: Messages,
  table: Table,
  handlers: Handlers<Table, MessageSender>,
  { primaryOnly = [], checkSender }: TrustedOptions<Table> = {},
): void {
  const forPrimary = new Set<PropertyKey>(primaryOnly);
  for (const [method, handler] of Object.entries<Handler>(handlers)) {
    const row = table[method as keyof Table] as RequestRow;
    const { channel } = row;
    messages.handle(channel, (sender, ...values) => {
      if (!isTrustedSenderUrl(sender.frameAddress)) {
        throw new Error(`desktop bridge: untrusted sender for ${channel}`);
      }
      checkSender?.(sender);
      const isClosedToClient = isPresentationSender(sender) && !CLIENT_CHANNELS.has(channel);
      if (isClosedToClient || (forPrimary.has(method) && !isPrimarySender(sender))) {
        throw new Error(`desktop bridge: primary window required for ${channel}`);
      }
      const error = () => `${nameOf(row) ?? channel}: invalid input`;
      const checked = row.parameters.map((schema, place) =>
        schema.safeParse(values[place], { error }),
      );
      const misfit = checked.find(({ success }) => !success);
      if (!misfit) return handler(sender, ...checked.map(({ data }) => data));
      if (row.refusal !== undefined) return row.refusal;
      throw new Error(misfit.error?.issues[0]?.message);
    });
  }
}

type Handler = (sender: MessageSender, ...values: readonly unknown[]) => unknown;

/** The name under which a page calls a method, such as "desktop.mcp.enable". */
function nameOf(
  row: RequestRow,
  table: object = DESKTOP_CHANNELS,
  object = DESKTOP_API_KEY,
): string | undefined {
  for (const [name, member] of Object.entries(table)) {
    if (member === row) return `${object}.${name}`;
    const found = 'channel' in member ? undefined : nameOf(row, member, `${object}.${name}`);
    if (found) return found;
  }
  return undefined;
}

export function isTrustedSenderUrl(url: string | null): boolean {
  return url?.startsWith(`${PLANNER_SCHEME}://`) ?? false;
}

export function isPrimarySender({ window }: MessageSender): boolean {
  return window === getPrimaryWindow();
}

export function isPresentationSender({ window }: MessageSender): boolean {
  return window === getPresentationWindow();
}
