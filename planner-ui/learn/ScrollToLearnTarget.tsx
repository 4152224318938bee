import { useEffect } from 'react';
import { useLocation } from 'react-router';

/** Begins each page at its top, or at the element that the address names. */
export function ScrollToLearnTarget() {
  const { pathname, hash } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each page
  useEffect(() => {
    const target = hash === '' ? null : document.getElementById(decoded(hash.slice(1)));
    if (target) target.scrollIntoView();
    else scrollTo({ top: 0, left: 0, behavior: 'instant' });
  }, [pathname, hash]);
  return null;
}

function decoded(fragment: string): string {
  try {
    return decodeURIComponent(fragment);
  } catch {
    return fragment;
  }
}
