import type { PlanCopiesApi } from '#window-bridge/planCopiesApi.ts';

/** Where the desktop process keeps a copy of each plan on this device. */
export function planCopies(): PlanCopiesApi {
  return window.desktop?.planCopies ?? NO_COPIES;
}

/** A plain browser has nobody to keep any. */
const NO_COPIES: PlanCopiesApi = {
  list: async () => [],
  read: async () => null,
  keepPlan: () => Promise.reject(new Error('Nobody keeps copies of plans here')),
  keepDraft: () => Promise.reject(new Error('Nobody keeps copies of plans here')),
  remove: async () => {},
};
