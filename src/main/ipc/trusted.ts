import type { MessageHandler, MessageSender, Messages } from '#platform/messages.ts';
import { PLANNER_SCHEME } from '../planner-serving/appProtocol.ts';
import { getPresentationWindow, getPrimaryWindow } from '../windows/registry.ts';

/** Answers a channel for frames of the program's own pages, and for no others. */
export function handleTrusted(
  messages: Messages,
  channel: string,
  handler: MessageHandler,
  { primaryOnly = false } = {},
): void {
  messages.handle(channel, (sender, ...values) => {
    if (!isTrustedSenderUrl(sender.frameAddress)) {
      throw new Error(`desktop bridge: untrusted sender for ${channel}`);
    }
    if (primaryOnly && !isPrimarySender(sender)) {
      throw new Error(`desktop bridge: primary window required for ${channel}`);
    }
    return handler(sender, ...values);
  });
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
