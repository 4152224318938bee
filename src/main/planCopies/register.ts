import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import { planCopyChannels } from '#window-bridge/planCopiesApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import { PlanCopies } from './planCopies.ts';

/**
 * Keeps copies of the plans that the window stores itself: its storage can lose all of them at
 * once.
 */
export function registerPlanCopies({ application, messages }: DesktopPlatform): void {
  const copies = new PlanCopies(application.userDataFolder);
  handleTrusted(
    messages,
    planCopyChannels,
    {
      list: () => copies.list(),
      read: (_sender, id) => copies.read(id),
      keepPlan: (_sender, summary, plan) => copies.keepPlan(summary, plan),
      keepDraft: (_sender, summary, draft) => copies.keepDraft(summary, draft),
      remove: (_sender, id) => copies.remove(id),
    },
    { primaryOnly: ['list', 'read', 'keepPlan', 'keepDraft', 'remove'] },
  );
}
