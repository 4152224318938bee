import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import styles from './ScrollRegion.module.css';

interface ScrollRegionProps {
  /** Says what the region holds; read out, not shown. */
  readonly label: string;
  /** Makes the region as high as its content, so that it only scrolls sideways. */
  readonly grow?: boolean;
  readonly className?: string;
  readonly style?: CSSProperties;
  readonly children: ReactNode;
}

/**
 * A region for content that may be larger than the available room. It is a Tab stop only while
 * there is something to scroll.
 */
export function ScrollRegion({
  label,
  grow = false,
  className,
  style,
  children,
}: ScrollRegionProps) {
  const region = useRef<HTMLElement>(null);
  const [canScroll, setCanScroll] = useState(true);
  useEffect(() => {
    const box = region.current;
    if (box === null) return;
    const measure = () => {
      setCanScroll(
        box.scrollWidth > box.clientWidth + 1 || box.scrollHeight > box.clientHeight + 1,
      );
    };
    const sizes = new ResizeObserver(measure);
    for (const element of [box, ...box.children]) sizes.observe(element);
    measure();
    return () => sizes.disconnect();
  }, []);
  return (
    <section
      ref={region}
      aria-label={label}
      className={[styles['region'], className].filter(Boolean).join(' ')}
      data-grow={grow}
      data-scrolls={canScroll}
      style={style}
      tabIndex={canScroll ? 0 : undefined}
    >
      {children}
    </section>
  );
}
