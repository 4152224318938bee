import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { stampDemo } from '../examples/demoRecords.ts';
import { coastFire } from '../examples/households/coastFire.ts';
import { db, listUserPlanSummaries } from '../plans/deviceDatabase.ts';
import { openPlan } from './testing/openPlan.tsx';
import { WorkspaceInner } from './WorkspaceInner.tsx';
