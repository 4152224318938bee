import type { ArticlePriority, LearnArticle } from './articleTypes.ts';

const PRIORITY_ORDER: Readonly<Record<ArticlePriority, number>> = { start: 0, core: 1, deeper: 2 };
const WITHOUT_PRIORITY = 3;

export function isReadable({ isPlanned }: LearnArticle): boolean {
  return !isPlanned;
}

/** Sorts written articles before planned ones, then by priority and title. */
export function byListingOrder(a: LearnArticle, b: LearnArticle): number {
  return (
    Number(isReadable(b)) - Number(isReadable(a)) ||
    rank(a) - rank(b) ||
    a.title.localeCompare(b.title)
  );
}

const rank = ({ priority }: LearnArticle): number =>
  priority === undefined ? WITHOUT_PRIORITY : PRIORITY_ORDER[priority];
