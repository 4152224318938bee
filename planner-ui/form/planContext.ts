import { createContext, use, useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { type ParsedIssue, parseIssues } from '../planFields/issueParsing.ts';
import { startYearDollarsWord } from '../planFields/startYearWords.ts';
import type { WarningContext } from '../planFields/warningBands.ts';
import { warningContextFor } from './plausibility.ts';

export type SaveState = 'loading' | 'dirty' | 'saving' | 'saved' | 'invalid' | 'error';

/** The open plan as screens see it. */
export interface PlanContext {
  /** The plan with all edits, even while it is not valid. */
  readonly plan: Plan;
  /** Changes the plan: `mutator` edits a copy, which then replaces the plan. */
  readonly update: (mutator: (plan: Plan) => void) => void;
  /** Cancels a save that is still waiting. `plan` keeps the edits. */
  readonly discardPendingSave: () => void;
  readonly saveState: SaveState;
  /** Each as "path: message". */
  readonly issues: readonly string[];
}

/** Null outside a `PlanProvider`. */
export const PlanCtx = createContext<PlanContext | null>(null);

export function usePlan(): PlanContext {
  const context = use(PlanCtx);
  if (context === null) throw new Error('usePlan must be used inside <PlanProvider>');
  return context;
}

export interface ParsedIssues {
  readonly all: readonly ParsedIssue[];
  /** If several issues have the same path, contains the last of them. */
  readonly byPath: ReadonlyMap<string, ParsedIssue>;
}

/**
 * The parsed issues of the plan, shared so that a section of a hundred fields reads the issues
 * once.
 */
export const ParsedIssuesCtx = createContext<ParsedIssues | null>(null);

export function parsedIssuesOf(issues: readonly string[], plan: Plan): ParsedIssues {
  const all = parseIssues(issues, plan);
  return { all, byPath: new Map(all.map((issue) => [issue.path, issue])) };
}

export function useParsedIssues(): ParsedIssues | null {
  const shared = use(ParsedIssuesCtx);
  const context = use(PlanCtx);
  const { issues, plan } = context ?? {};
  return useMemo(
    () => shared ?? (issues && plan ? parsedIssuesOf(issues, plan) : null),
    [shared, issues, plan],
  );
}

export function useFieldIssue(path: string | undefined): ParsedIssue | null {
  const issues = useParsedIssues();
  return (path && issues?.byPath.get(path)) || null;
}

/**
 * Says in which year's dollars the plan's amounts are: "today's" or "2026", for texts such as
 * "today's dollars".
 */
export function usePlanDollarsWord(): string {
  const context = use(PlanCtx);
  return context ? startYearDollarsWord(context.plan) : "today's";
}

export function usePlanWarningContext(): WarningContext {
  const plan = use(PlanCtx)?.plan ?? null;
  return warningContextFor(plan, plan && projectionStartYear(plan, new Date()));
}
