import { Notice } from '../kit/Notice.tsx';

/** The message beside a step's button, which tells why the step is not possible yet. */
export function StepMessage({ message }: { readonly message: string | null }) {
  return <div role="alert">{message !== null && <Notice kind="bad">{message}</Notice>}</div>;
}
