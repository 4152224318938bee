import { Notice } from '../kit/Notice.tsx';

/** What keeps a step from being taken, beside its button. */
export function StepMessage({ message }: { readonly message: string | null }) {
  return <div role="alert">{message !== null && <Notice kind="bad">{message}</Notice>}</div>;
}
