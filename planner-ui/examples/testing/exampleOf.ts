import type { Plan } from '#engine/model/plan.ts';
import { getExampleById } from '../examplePlans.ts';

export function exampleOf(id: string): Plan {
  const example = getExampleById(id);
  if (!example) throw new Error(`There is no example ${id}`);
  return example.build();
}
