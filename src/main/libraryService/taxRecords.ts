/*
 * Answers the window's requests about tax checklists, CPA memos and rollover reviews from the
 * store. Each registration offers the store's methods as they are, except for the listed changes,
 * which also receive the account from the request's context. The page therefore sends just the ids
 * and the input.
 */
import {
  cpaMemoChannels,
  rolloverReviewChannels,
  taxChecklistChannels,
} from '#window-bridge/library/taxRecordsApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerTaxChecklistHandlers(context: HandlerContext): void {
  const failureCode = 'library-tax-checklists-failed';
  // The order matters in all three registrations: entries after the spread win over the store's
  // methods of the same name, which would otherwise be called without the account.
  defineHandlers(context, taxChecklistChannels, { failureCode }, (store, { account }) => ({
    ...store,
    createTaxChecklist: (input) => store.createTaxChecklist(input, account),
    addTaxChecklistItem: (input) => store.addTaxChecklistItem(input, account),
    updateTaxChecklistItem: (id, input) => store.updateTaxChecklistItem(id, input, account),
    transitionTaxChecklistItem: (id, input) => store.transitionTaxChecklistItem(id, input, account),
    supersedeTaxChecklist: (id, input) => store.supersedeTaxChecklist(id, input, account),
  }));
}

export function registerCpaMemoHandlers(context: HandlerContext): void {
  const failureCode = 'library-cpa-memos-failed';
  defineHandlers(context, cpaMemoChannels, { failureCode }, (store, { account }) => ({
    ...store,
    createCpaMemo: (input) => store.createCpaMemo(input, account),
    finalizeCpaMemo: (id, input) => store.finalizeCpaMemo(id, input, account),
  }));
}

export function registerRolloverReviewHandlers(context: HandlerContext): void {
  const failureCode = 'library-rollover-reviews-failed';
  defineHandlers(context, rolloverReviewChannels, { failureCode }, (store, { account }) => ({
    ...store,
    createRolloverReview: (input) => store.createRolloverReview(input, account),
  }));
}
