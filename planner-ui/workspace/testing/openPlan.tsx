import type { ReactNode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect } from 'vitest';
import { type Plan, parsePlan } from '#engine/model/plan.ts';
import { type PlanContext, usePlan } from '../../form/planContext.ts';
import { render } from '../../kit/renderForTest.tsx';
import { PLANNER_PAGES } from '../../plannerPages.ts';
import { PlanStoreProvider } from '../../plans/PlanStoreProvider.tsx';
import type { PlanStore } from '../../plans/planStore.ts';
import { MemoryPlanStore } from '../../plans/testing/memoryPlanStore.ts';
import { collectPages, PagesProvider } from '../../routes/pages.tsx';
import { PlanProvider } from '../PlanProvider.tsx';

/**
 * Renders a screen with an open plan. Valid edits are passed to `savePlan`, unless the plan is an
 * example.
 */
export async function openPlan(
  plan: Plan,
  screen: ReactNode,
  savePlan: PlanStore['savePlan'] = async () => {},
): Promise<OpenPlan> {
  const parse = parsePlan(plan);
  if (!parse.ok) throw new Error(`The test's plan is not valid: ${parse.issues.join('; ')}`);
  const store = Object.assign(new MemoryPlanStore(), { savePlan });
  store.plans.set(plan.id, parse.plan);
  const open = new OpenPlan();
  const element = (
    <PlanStoreProvider store={store}>
      <PlanProvider planId={plan.id}>
        <Watch open={open} />
        {screen}
      </PlanProvider>
    </PlanStoreProvider>
  );
  const path = `/plan/${plan.id}/section`;
  const router = createMemoryRouter([{ path: '*', element }], { initialEntries: [path] });
  render(
    <PagesProvider pages={collectPages(PLANNER_PAGES)}>
      <RouterProvider router={router} />
    </PagesProvider>,
  );
  await expect.poll(() => open.context).not.toBeNull();
  return open;
}

export class OpenPlan {
  context: PlanContext | null = null;

  /** The plan with all edits that were made on the screen so far. */
  get plan(): Plan {
    return this.#opened.plan;
  }

  get issues(): readonly string[] {
    return this.#opened.issues;
  }

  get #opened(): PlanContext {
    if (this.context === null) throw new Error('No plan is open');
    return this.context;
  }
}

function Watch({ open }: { readonly open: OpenPlan }) {
  const context = usePlan();
  open.context = context;
  return null;
}
