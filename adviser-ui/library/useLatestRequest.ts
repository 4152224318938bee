export { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
