import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Keeps an element's height in a CSS property of the page, so that other elements can stay clear of
 * it.
 */
export function usePublishedHeight<Part extends HTMLElement>(
  property: `--${string}`,
): RefObject<Part | null> {
  const element = useRef<Part>(null);
  useLayoutEffect(() => {
    const measured = element.current;
    if (!measured) return;
    const { style } = document.documentElement;
    const publish = () => style.setProperty(property, `${measured.offsetHeight}px`);
    publish();
    const sizes = new ResizeObserver(publish);
    sizes.observe(measured);
    return () => {
      sizes.disconnect();
      style.removeProperty(property);
    };
  }, [property]);
  return element;
}
