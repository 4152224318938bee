import type { ReactNode } from 'react';
import { Link, useSearchParams } from 'react-router';
import { withOpenFlow } from './flowUrl.ts';

export function FlowYearLink({
  year,
  children,
}: {
  readonly year: number;
  readonly children: ReactNode;
}) {
  const [params] = useSearchParams();
  return (
    <Link
      to={{ search: withOpenFlow(params, year).toString() }}
      title={`View cash flow for ${year}`}
    >
      {children}
    </Link>
  );
}
