/*
 * Answers an optimizer question, giving the engine a callback that returns the URL of the solver's
 * WebAssembly file.
 */
import solverAddress from 'highs/runtime?url';
import { runOptimizeRequest } from '#engine/optimizer/runRequest.ts';
import type { OptimizeRequest, OptimizeResult } from '#engine/optimizer/types/answer.ts';

export const answerOptimize = (request: OptimizeRequest): Promise<OptimizeResult> =>
  runOptimizeRequest(request, () => solverAddress);
