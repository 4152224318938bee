import type { GoalFlexibility, OneTimeGoal, SpendingClassification } from '#engine/model/plan.ts';

// Each function changes the goal that it receives.

/** Moves the goal's earliest and latest year along with its year. */
export function moveGoal(goal: OneTimeGoal, year: number): void {
  const years = year - goal.year;
  goal.year = year;
  if (goal.earliestYear !== undefined) goal.earliestYear += years;
  if (goal.latestYear !== undefined) goal.latestYear += years;
}

export function setLayer(goal: OneTimeGoal, layer: SpendingClassification): void {
  if (layer === 'target') delete goal.classification;
  else goal.classification = layer;
}

export function setFlexibility(goal: OneTimeGoal, flexibility: GoalFlexibility): void {
  if (flexibility !== 'fixed') {
    goal.flexibility = flexibility;
    return;
  }
  delete goal.flexibility;
  // A fixed goal shows no fields for these members, so nobody could correct them.
  delete goal.earliestYear;
  delete goal.latestYear;
  delete goal.priority;
  setPartialFunding(goal, false);
}

export function setPartialFunding(goal: OneTimeGoal, isAllowed: boolean): void {
  if (isAllowed) {
    goal.allowPartialFunding = true;
    // Without a minimum, a movable goal would still be paid in full or not at all.
    goal.minFundingPct = 50;
  } else {
    delete goal.allowPartialFunding;
    delete goal.minFundingPct;
  }
}
