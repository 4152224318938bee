import type { Plan } from '#engine/model/planSchema.ts';
import type { SharedPathOptions } from '#engine/montecarlo/sharedMarketPaths.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import type { Asker } from '../answerQuestions.ts';

export type FrontierRequest = Omit<SharedPathOptions, 'taxCalculator' | 'onProgress'> & {
  readonly plan: Plan;
};

/** Creates a function that calculates how a plan's success rate depends on one choice. */
export const frontierQuestion =
  <Frontier>(build: (plan: Plan, options: SharedPathOptions) => Frontier) =>
  ({ plan, ...request }: FrontierRequest, { onProgress }: Asker): Frontier =>
    build(plan, {
      ...request,
      taxCalculator: taxCalculatorFor(plan),
      onProgress: (done, total) => {
        // Reports only whole percents. A message for each of a thousand paths would keep the window
        // busy.
        const percent = (100 * done) / total;
        if (Number.isInteger(percent)) onProgress(percent / 100);
      },
    });
