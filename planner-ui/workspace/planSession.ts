import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import { type Plan, parsePlan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { saveFreshDemo } from '../examples/demoRecords.ts';
import { getExampleById } from '../examples/examplePlans.ts';
import type { SaveState } from '../form/planContext.ts';
import { asOfIssues, EXAMPLE_PLAN_ID_PREFIX, isExamplePlanId } from '../plans/planChecks.ts';
import { loadPlanVia, type PlanStore, savePlanVia } from '../plans/planStore.ts';

/** Short enough that whoever stops typing finds all of it again. */
export const AUTOSAVE_MS = 400;
/** How long an edit may wait while its writer types on. */
const LONGEST_WAIT_MS = 800;

/** The reason given where the store itself failed, and not the plan. */
export const PLAN_LOAD_STORAGE_UNAVAILABLE = 'storage_unavailable';

export interface PlanSessionState {
  /** As edited, also while it is not valid. */
  readonly plan: Plan | null;
  /** The last plan that could be read: what figures are worked out from. */
  readonly soundPlan: Plan | null;
  readonly saveState: SaveState;
  readonly issues: readonly string[];
  readonly loadError: { readonly planId: string; readonly reason: string } | null;
  readonly repairs: { readonly planId: string; readonly repairs: readonly PlanRepair[] } | null;
}

const NOTHING_OPEN: PlanSessionState = {
  plan: null,
  soundPlan: null,
  saveState: 'loading',
  issues: [],
  loadError: null,
  repairs: null,
};

/**
 * The open plan: read from its store, checked at every edit, and written back a moment later. An edit
 * that is not valid stays in sight, but the last valid plan is what is stored.
 */
export class PlanSession {
  isReadOnly = false;
  #state = NOTHING_OPEN;
  readonly #listeners = new Set<() => void>();
  #store: PlanStore | null = null;
  /** What the next write takes. */
  #lastValidPlan: Plan | null = null;
  /** The start year that the plan was last checked for. */
  #asOfYear: number | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** When the oldest edit that is not on its way to the store was made. */
  #waitingSince: number | null = null;
  #loads = 0;

  getState = (): PlanSessionState => this.#state;

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #set(changes: Partial<PlanSessionState>): void {
    this.#state = { ...this.#state, ...changes };
    for (const listener of this.#listeners) listener();
  }

  async open(planId: string, store: PlanStore): Promise<void> {
    // To the store that the edits were made for, and before that store is read again.
    this.flush();
    this.#store = store;
    this.#loads += 1;
    const load = this.#loads;
    const { plan } = this.#state;
    const loaded = await readPlan(planId, store);
    if (load !== this.#loads) return;
    // An edit that was made meanwhile is stored first, and whatever was read is outdated by it.
    if (this.#state.plan !== plan) return this.open(planId, store);
    if (loaded.ok) this.#adopt(loaded.plan, loaded.repairs);
    else this.#set({ loadError: { planId, reason: loaded.reason } });
  }

  /** A repaired plan is written with its first edit, and not for having been looked at. */
  #adopt(plan: Plan, repairs: readonly PlanRepair[]): void {
    const issues = this.#checkDates(plan);
    this.#set({
      plan,
      soundPlan: plan,
      repairs: { planId: plan.id, repairs },
      loadError: null,
      issues,
      saveState: issues.length > 0 ? 'invalid' : 'saved',
    });
  }

  /** What lies before the plan's first year. Such a plan is never stored. */
  #checkDates(plan: Plan): readonly string[] {
    this.#asOfYear = projectionStartYear(plan, new Date());
    const issues = asOfIssues(plan, this.#asOfYear);
    this.#lastValidPlan = issues.length > 0 ? null : plan;
    return issues;
  }

  update = (mutator: (plan: Plan) => void): void => {
    const { plan } = this.#state;
    if (this.isReadOnly || plan === null) return;
    const draft = structuredClone(plan);
    mutator(draft);
    const parse = parsePlan(draft);
    if (!parse.ok) {
      this.#set({ plan: draft, issues: parse.issues, saveState: 'invalid' });
      return;
    }
    const issues = this.#checkDates(parse.plan);
    if (issues.length === 0) this.#scheduleSave();
    this.#set({
      plan: parse.plan,
      soundPlan: parse.plan,
      issues,
      saveState: issues.length > 0 ? 'invalid' : 'dirty',
    });
  };

  #scheduleSave(): void {
    clearTimeout(this.#timer);
    this.#waitingSince ??= Date.now();
    const longest = this.#waitingSince + LONGEST_WAIT_MS - Date.now();
    this.#timer = setTimeout(() => this.flush(), Math.max(0, Math.min(AUTOSAVE_MS, longest)));
  }

  #unschedule(): boolean {
    const wasScheduled = this.#timer !== undefined;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#waitingSince = null;
    return wasScheduled;
  }

  /** Writes at once what waits to be written, or could not be before. */
  flush(): void {
    const isWaiting = this.#unschedule() || this.#state.saveState === 'error';
    if (isWaiting && this.#lastValidPlan !== null) this.#write(this.#lastValidPlan);
  }

  async #write(plan: Plan): Promise<void> {
    if (this.isReadOnly || this.#store === null) return;
    // What becomes of a plan says nothing of one that was edited since.
    const setState = (saveState: SaveState, issues = this.#state.issues) => {
      if (this.#state.plan === plan) this.#set({ saveState, issues });
    };
    setState('saving');
    try {
      const asOfYear = projectionStartYear(plan, new Date());
      const check = await savePlanVia(this.#store, plan, new Date(), { asOfYear });
      if (check.ok) {
        setState('saved');
        return;
      }
      if (this.#lastValidPlan === plan) this.#lastValidPlan = null;
      setState('invalid', check.issues);
    } catch {
      setState('error');
    }
  }

  discardPendingSave = (): void => {
    this.#unschedule();
    this.#lastValidPlan = null;
  };

  dismissRepairs = (): void => {
    const { repairs } = this.#state;
    if (repairs) this.#set({ repairs: { ...repairs, repairs: [] } });
  };

  setReadOnly(isReadOnly: boolean): void {
    this.isReadOnly = isReadOnly;
    if (isReadOnly) this.#unschedule();
  }

  /** At a new year, what was planned for the last one may lie in the past. */
  checkStartYear(): void {
    const { plan, saveState } = this.#state;
    if (plan === null || saveState === 'loading' || saveState === 'invalid') return;
    const year = projectionStartYear(plan, new Date());
    if (year === this.#asOfYear) return;
    this.#asOfYear = year;
    const issues = asOfIssues(plan, year);
    if (issues.length > 0) this.#set({ issues, saveState: 'invalid' });
  }

  close(): void {
    this.flush();
    // What a background answer still changes here must not reach a plan that is edited elsewhere.
    this.#store = null;
    // Nobody waits any more for a plan that is still being read.
    this.#loads += 1;
  }
}

type LoadedPlan =
  | { readonly ok: true; readonly plan: Plan; readonly repairs: readonly PlanRepair[] }
  | { readonly ok: false; readonly reason: string };

async function readPlan(planId: string, store: PlanStore): Promise<LoadedPlan> {
  try {
    const load = await loadPlanVia(store, planId);
    if (load.ok || load.reason !== 'not_object' || !isExamplePlanId(planId)) return load;
    // The address of an example works on a device that never opened it.
    const example = getExampleById(planId.slice(EXAMPLE_PLAN_ID_PREFIX.length));
    const fresh = example && (await saveFreshDemo(example));
    return fresh?.ok ? { ok: true, plan: fresh.plan, repairs: [] } : load;
  } catch {
    return { ok: false, reason: PLAN_LOAD_STORAGE_UNAVAILABLE };
  }
}
