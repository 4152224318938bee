import type { ReactNode } from 'react';
import { Notice } from '#planner-ui/kit/Notice.tsx';

/** An error message that screen readers announce at once. */
export function Alert({ children }: { readonly children: ReactNode }) {
  return (
    <div role="alert">
      <Notice kind="bad">{children}</Notice>
    </div>
  );
}
