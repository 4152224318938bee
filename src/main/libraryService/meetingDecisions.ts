/*
 * Answers the window's meeting-decision channels straight from the open store. The store is spread
 * first, so the three methods below replace its own and pass the adviser's account along with the
 * input.
 */
import { meetingDecisionChannels } from '#window-bridge/library/meetingDecisionsApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerMeetingDecisionHandlers(context: HandlerContext): void {
  const failureCode = 'library-meeting-decisions-failed';
  defineHandlers(context, meetingDecisionChannels, { failureCode }, (store, { account }) => ({
    ...store,
    captureMeetingDecision: (input) => store.captureMeetingDecision(input, account),
    updateMeetingDecision: (id, input) => store.updateMeetingDecision(id, input, account),
    promoteMeetingDecision: (id, input) => store.promoteMeetingDecision(id, input, account),
  }));
}
