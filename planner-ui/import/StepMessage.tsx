import { Notice } from '../kit/Notice.tsx';

/** Says why a step of the import has failed or is not possible yet. */
export function StepMessage({ message }: { readonly message: string | null }) {
  return <div role="alert">{message !== null && <Notice kind="bad">{message}</Notice>}</div>;
}
