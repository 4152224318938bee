import { dispatchPlannerWorkerRequest } from './planner/dispatch.ts';

addEventListener('message', ({ data }) => {
  dispatchPlannerWorkerRequest(data, (reply, transferred = []) => postMessage(reply, transferred));
});
