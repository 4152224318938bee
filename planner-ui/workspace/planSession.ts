import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import { type Plan, parsePlan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { saveFreshDemo } from '../examples/demoRecords.ts';
import { getExampleById } from '../examples/examplePlans.ts';
import type { SaveState } from '../form/planContext.ts';
import { recallRate } from '../headline/keptRate.ts';
import type { RemovedItem } from '../kit/removals.ts';
import { EXAMPLE_PLAN_ID_PREFIX, isExamplePlanId } from '../plans/examplePlanId.ts';
import { asOfIssues } from '../plans/planChecks.ts';
import {
  loadDraftVia,
  loadPlanVia,
  type PlanStore,
  saveDraftVia,
  savePlanVia,
} from '../plans/planStore.ts';
import { refusedEdits, setRefusedEdits, type UnstoredEdits } from './unstoredEdits.ts';

/** The pause in typing after which edits are saved. Short, so that little can be lost. */
export const AUTOSAVE_MS = 400;
/** The longest time that an edit waits to be saved while the user goes on typing. */
const LONGEST_WAIT_MS = 800;
/** The wait before a failed save is repeated: the user may have made room on the disk meanwhile. */
const RETRY_MS = 5_000;

/** The reason in `loadError` if the store itself failed. */
export const PLAN_LOAD_STORAGE_UNAVAILABLE = 'storage_unavailable';

export interface PlanSessionState {
  /** The plan with all edits, even while it is not valid. */
  readonly plan: Plan | null;
  /** The last version that passed the plan's schema. Figures are computed from it. */
  readonly soundPlan: Plan | null;
  readonly saveState: SaveState;
  readonly issues: readonly string[];
  readonly loadError: { readonly planId: string; readonly reason: string } | null;
  readonly repairs: { readonly planId: string; readonly repairs: readonly PlanRepair[] } | null;
  /** The item that the last change removed, and the plan before that change. */
  readonly removed: { readonly item: RemovedItem; readonly before: Plan } | null;
}

const NOTHING_OPEN: PlanSessionState = {
  plan: null,
  soundPlan: null,
  saveState: 'loading',
  issues: [],
  loadError: null,
  repairs: null,
  removed: null,
};

const ALL_STORED: UnstoredEdits = { plan: null, draft: null };

/**
 * The last write of each plan, by its id. Opening a plan waits for it, because the plan may have
 * been left just before.
 */
const lastWrites = new Map<string, Promise<void>>();

/**
 * The open plan: read from its store, checked at every edit, and written back a moment later. An
 * edit that is not valid is kept as a draft beside the last valid plan, and comes back when the
 * plan is opened again.
 */
export class PlanSession {
  isReadOnly = false;
  #state = NOTHING_OPEN;
  readonly #listeners = new Set<() => void>();
  #store: PlanStore | null = null;
  /** The edits that the next write stores. */
  #unstored = ALL_STORED;
  /** The start year that the plan was last checked for. */
  #asOfYear: number | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** When the oldest edit was made that no write has taken yet. */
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
    // Edits go to the store that they were made for, and have to be there before it is read again.
    this.flush();
    this.#store = store;
    this.#loads += 1;
    const load = this.#loads;
    const { plan } = this.#state;
    const loaded = await readPlan(planId, store);
    if (load !== this.#loads) return;
    // The open plan was edited meanwhile. Starts again, because that edit must be stored first.
    if (this.#state.plan !== plan) return this.open(planId, store);
    if (!loaded.ok) {
      this.#set({ loadError: { planId, reason: loaded.reason } });
      return;
    }
    this.#adopt(loaded.plan, loaded.repairs);
    for (const edited of loaded.laterEdits) this.#takeEdit(edited);
    // A stored draft has not changed by being opened, so it need not be saved.
    if (this.#state.saveState === 'invalid' && !refusedEdits(planId)) this.#unschedule();
  }

  /**
   * Shows a plan that was just read. Its repairs are stored only with the first edit, so that
   * merely opening a plan does not change the stored one.
   */
  #adopt(plan: Plan, repairs: readonly PlanRepair[]): void {
    const issues = this.#issuesOfDates(plan);
    this.#unstored = ALL_STORED;
    this.#set({
      plan,
      soundPlan: plan,
      repairs: { planId: plan.id, repairs },
      loadError: null,
      removed: null,
      issues,
      saveState: issues.length > 0 ? 'invalid' : 'saved',
    });
  }

  /**
   * Issues with lump sums that were planned for a year before the plan's first. An edit with such
   * issues is stored only as a draft.
   */
  #issuesOfDates(plan: Plan): readonly string[] {
    this.#asOfYear = projectionStartYear(plan, new Date());
    return asOfIssues(plan, this.#asOfYear);
  }

  update = (mutator: (plan: Plan) => void): void => {
    const { plan } = this.#state;
    if (this.isReadOnly || plan === null) return;
    const edited = structuredClone(plan);
    mutator(edited);
    this.#takeEdit(edited);
  };

  /**
   * Calls `remove`, which removes an item. `putBack` can restore the item until the next change,
   * unless `remove` first asks the user.
   */
  remove = (item: RemovedItem, remove: () => void | Promise<void>): void | Promise<void> => {
    const before = this.#state.plan;
    const done = remove();
    if (before && this.#state.plan !== before) this.#set({ removed: { item, before } });
    return done;
  };

  putBack = (): void => {
    const { removed } = this.#state;
    if (removed && !this.isReadOnly) this.#takeEdit(removed.before);
  };

  #takeEdit(edited: Plan): void {
    const parse = parsePlan(edited);
    const plan = parse.ok ? parse.plan : edited;
    const issues = parse.ok ? this.#issuesOfDates(plan) : parse.issues;
    const isValid = issues.length === 0;
    this.#unstored = isValid
      ? { plan, draft: null }
      : { plan: parse.ok ? null : this.#unstored.plan, draft: plan };
    this.#scheduleSave();
    this.#set({
      plan,
      ...(parse.ok && { soundPlan: plan }),
      removed: null,
      issues,
      saveState: isValid ? 'dirty' : 'invalid',
    });
  }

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

  /** Writes the waiting edits at once, including those whose last write failed. */
  flush(): void {
    const planId = this.#state.plan?.id;
    const isWaiting = this.#unschedule() && !this.isReadOnly;
    if (!isWaiting || this.#store === null || planId === undefined) return;
    lastWrites.set(planId, this.#write(planId, this.#unstored, this.#store));
  }

  async #write(planId: string, edits: UnstoredEdits, store: PlanStore): Promise<void> {
    // The outcome of this write does not apply to a plan that was edited since.
    const setState = (saveState: SaveState, issues = this.#state.issues) => {
      if (this.#state.plan === edits.plan) this.#set({ saveState, issues });
    };
    setState('saving');
    try {
      const issues = await storeEdits(edits, store);
      setRefusedEdits(planId, null);
      if (this.#unstored === edits) this.#unstored = ALL_STORED;
      setState(issues.length > 0 ? 'invalid' : 'saved', issues);
    } catch {
      setRefusedEdits(planId, edits);
      setState('error');
      if (this.#unstored === edits) this.#timer ??= setTimeout(() => this.flush(), RETRY_MS);
    }
  }

  discardPendingSave = (): void => {
    this.#unschedule();
    this.#unstored = ALL_STORED;
    if (this.#state.plan) setRefusedEdits(this.#state.plan.id, null);
  };

  dismissRepairs = (): void => {
    const { repairs } = this.#state;
    if (repairs) this.#set({ repairs: { ...repairs, repairs: [] } });
  };

  setReadOnly(isReadOnly: boolean): void {
    this.isReadOnly = isReadOnly;
    if (isReadOnly) this.#unschedule();
  }

  /**
   * Checks the plan again in a new year, because what was planned for the last year may now be
   * past.
   */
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
    // Background results may still change this session. They must not be stored, because the plan
    // may be edited elsewhere by now.
    this.#store = null;
    // Discards a plan that is still being read.
    this.#loads += 1;
  }
}

/**
 * Stores the edits. Returns issues if the plan was valid when it was edited, but is no longer,
 * because a new year has begun since.
 */
async function storeEdits(
  { plan, draft }: UnstoredEdits,
  store: PlanStore,
): Promise<readonly string[]> {
  const asOfYear = plan ? projectionStartYear(plan, new Date()) : 0;
  // Starts both writes before it waits for either, because the page may be closing.
  const [check] = await Promise.all([
    plan && savePlanVia(store, plan, new Date(), { asOfYear, isEdit: true }),
    draft && saveDraftVia(store, draft),
  ]);
  if (!plan || !check || check.ok) return [];
  if (!draft) await saveDraftVia(store, plan);
  return check.issues;
}

type LoadedPlan =
  | {
      readonly ok: true;
      readonly plan: Plan;
      readonly repairs: readonly PlanRepair[];
      /** Newer versions of the plan: edits that the store refused, or else the stored draft. */
      readonly laterEdits: readonly Plan[];
    }
  | { readonly ok: false; readonly reason: string };

async function readPlan(planId: string, store: PlanStore): Promise<LoadedPlan> {
  await lastWrites.get(planId);
  try {
    const load = await loadPlanVia(store, planId);
    if (load.ok) {
      const [laterEdits] = await Promise.all([
        readLaterEdits(planId, store),
        recallRate(load.plan, store),
      ]);
      return { ...load, laterEdits };
    }
    if (load.reason !== 'not_object' || !isExamplePlanId(planId)) return load;
    // The address of an example works on a device that never opened it.
    const example = getExampleById(planId.slice(EXAMPLE_PLAN_ID_PREFIX.length));
    const fresh = example && (await saveFreshDemo(example));
    return fresh?.ok ? { ok: true, plan: fresh.plan, repairs: [], laterEdits: [] } : load;
  } catch {
    return { ok: false, reason: PLAN_LOAD_STORAGE_UNAVAILABLE };
  }
}

async function readLaterEdits(planId: string, store: PlanStore): Promise<readonly Plan[]> {
  const { plan, draft } = refusedEdits(planId) ?? {
    plan: null,
    draft: await loadDraftVia(store, planId),
  };
  return [plan, draft].filter((edited) => edited !== null);
}
