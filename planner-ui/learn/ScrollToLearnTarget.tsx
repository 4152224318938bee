import { useEffect } from 'react';
import { useLocation } from 'react-router';

/** Scrolls to the element that the address names, or else to the top of the page. */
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
