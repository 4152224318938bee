import type { PlanCopiesApi } from '#window-bridge/planCopiesApi.ts';

/** The copies of the plans on this device, which the desktop process keeps. */
export function planCopies(): PlanCopiesApi {
  return window.desktop?.planCopies ?? NO_COPIES;
}

/**
 * Stands in for the copies in a plain browser, which has no desktop process that could keep any.
 */
const NO_COPIES: PlanCopiesApi = {
  list: async () => [],
  read: async () => null,
  keepPlan: () => Promise.reject(new Error('Nobody keeps copies of plans here')),
  keepDraft: () => Promise.reject(new Error('Nobody keeps copies of plans here')),
  remove: async () => {},
};
