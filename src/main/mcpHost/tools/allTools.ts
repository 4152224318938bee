import type { Tool } from '../tool.ts';
import { buildPlan } from './buildPlan.ts';
import { listLibraryClients } from './listLibraryClients.ts';
import { listLibraryPlans } from './listLibraryPlans.ts';
import { loadActivePlan } from './loadActivePlan.ts';
import { loadLibraryPlan } from './loadLibraryPlan.ts';
import { projectPlan } from './projectPlan.ts';
import { savePlan } from './savePlan.ts';

/** In the order in which the model reads about the tools. */
export const ALL_TOOLS: readonly Tool[] = [
  loadActivePlan,
  listLibraryClients,
  listLibraryPlans,
  loadLibraryPlan,
  buildPlan,
  projectPlan,
  savePlan,
];
