import { startTransition, useEffect, useState } from 'react';

/**
 * A value once the page has been painted that shows its change. What takes longer to work out goes
 * by it, so that whoever types sees the letter first. A deferred value may still come before paint.
 */
export function useAfterPaint<Value>(value: Value): Value {
  const [painted, setPainted] = useState(value);
  useEffect(() => {
    let afterPaint: ReturnType<typeof setTimeout> | undefined;
    const beforePaint = requestAnimationFrame(() => {
      afterPaint = setTimeout(() => startTransition(() => setPainted(value)));
    });
    return () => {
      cancelAnimationFrame(beforePaint);
      clearTimeout(afterPaint);
    };
  }, [value]);
  return painted;
}
