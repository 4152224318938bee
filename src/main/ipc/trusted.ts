import type { MessageHandler, MessageSender, Messages } from '#platform/messages.ts';
import type { Channels } from '#window-bridge/channelTypes.ts';
import { PLANNER_SCHEME } from '../planner-serving/appProtocol.ts';
import { getPresentationWindow, getPrimaryWindow } from '../windows/registry.ts';

/** What answers each request of an interface. A page may pass anything, so no value has a type. */
export type Handlers<Api> = {
  readonly [Name in keyof Api as Api[Name] extends Request ? Name : never]: Handler<Api[Name]>;
};

type Request = (...values: never[]) => Promise<unknown>;

type Handler<Method> = Method extends (...values: infer Values) => Promise<infer Answer>
  ? (
      sender: MessageSender,
      ...values: { [Index in keyof Values]: unknown }
    ) => Answer | Promise<Answer>
  : never;

interface TrustedOptions<Api> {
  /** The methods that no window but the primary one may call. */
  readonly primaryOnly?: readonly (keyof Handlers<Api>)[];
}

/** Answers an interface's requests for frames of the program's own pages, and for no others. */
export function handleTrusted<Api>(
  messages: Messages,
  channels: Channels<Api>,
  handlers: Handlers<Api>,
  { primaryOnly = [] }: TrustedOptions<Api> = {},
): void {
  const forPrimary = new Set<PropertyKey>(primaryOnly);
  for (const [method, handler] of Object.entries<MessageHandler>(handlers)) {
    const channel = String(channels[method as keyof Api]);
    messages.handle(channel, (sender, ...values) => {
      if (!isTrustedSenderUrl(sender.frameAddress)) {
        throw new Error(`desktop bridge: untrusted sender for ${channel}`);
      }
      if (forPrimary.has(method) && !isPrimarySender(sender)) {
        throw new Error(`desktop bridge: primary window required for ${channel}`);
      }
      return handler(sender, ...values);
    });
  }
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
