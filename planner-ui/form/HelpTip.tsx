import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { LearnLink, type LearnTarget } from '../learn/LearnLink.tsx';
import styles from './HelpTip.module.css';

/** The help for a field, shown in a bubble at its label. */
export interface FieldHelp {
  readonly help?: string | undefined;
  /** A short note under the help. */
  readonly hint?: string | undefined;
  readonly learn?: LearnTarget | undefined;
  readonly source?: CitedSource | undefined;
}

/** The law or publication that a figure or a rule comes from. */
export interface CitedSource {
  readonly label: string;
  readonly url: string;
}

interface HelpTipProps extends Omit<FieldHelp, 'help'> {
  readonly text?: string | undefined;
  readonly id?: string;
}

/**
 * How long the bubble stays open while the pointer is on neither the button nor the bubble. The
 * pointer has to cross the gap between them.
 */
const CLOSE_DELAY_MS = 120;

/**
 * A button with a bubble that explains the label before it. The bubble opens when the user points
 * at the button or focuses it. A click on the button keeps the bubble open after the pointer has
 * left.
 */
export function HelpTip({ text, hint, learn, source, id }: HelpTipProps) {
  const ownId = useId();
  const bubbleId = id ?? ownId;
  const tip = useRef<HTMLSpanElement>(null);
  const bubble = useRef<HTMLDivElement>(null);
  const closing = useRef<number>(undefined);
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasFocus, setFocus] = useState(false);
  const [isPinned, setPinned] = useState(false);
  const isOpen = isPointedAt || hasFocus || isPinned;

  useEffect(() => () => clearTimeout(closing.current), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text changes the size of the bubble
  useLayoutEffect(() => {
    const shown = bubble.current;
    const button = tip.current?.querySelector('button');
    if (!isOpen || !shown || !button) return;
    shown.showPopover();
    const place = () => placeBubble(shown, button);
    place();
    window.addEventListener('scroll', place, { capture: true, passive: true });
    window.addEventListener('resize', place);
    return () => {
      window.removeEventListener('scroll', place, { capture: true });
      window.removeEventListener('resize', place);
      if (shown.isConnected) shown.hidePopover();
    };
  }, [isOpen, text, hint]);

  useEffect(() => {
    if (!isOpen) return;
    // Listens on the document, because a bubble opened by a click outlasts the focus.
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      // Otherwise Escape would also close a dialog around the field.
      event.preventDefault();
      event.stopPropagation();
      setPinned(false);
      setPointedAt(false);
      setFocus(false);
    };
    document.addEventListener('keydown', closeOnEscape, true);
    return () => document.removeEventListener('keydown', closeOnEscape, true);
  }, [isOpen]);

  useEffect(() => {
    if (!isPinned) return;
    const unpin = ({ target }: PointerEvent) => {
      if (!tip.current?.contains(target as Node)) setPinned(false);
    };
    document.addEventListener('pointerdown', unpin, true);
    return () => document.removeEventListener('pointerdown', unpin, true);
  }, [isPinned]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the element only watches its button and bubble
    <span
      ref={tip}
      className={styles['tip']}
      // `onPointerEnter` would also be called if a bubble opens under a resting pointer. Such a
      // bubble would stay open after the focus has left its button.
      onPointerMove={() => {
        clearTimeout(closing.current);
        setPointedAt(true);
      }}
      onPointerLeave={() => {
        closing.current = window.setTimeout(() => setPointedAt(false), CLOSE_DELAY_MS);
      }}
      onFocus={() => setFocus(true)}
      onBlur={({ relatedTarget }) => {
        if (!tip.current?.contains(relatedTarget)) setFocus(false);
      }}
    >
      <button
        type="button"
        className={styles['button']}
        aria-label="More information"
        aria-describedby={text || hint ? `${bubbleId}-text` : undefined}
        aria-controls={bubbleId}
        aria-expanded={isPinned}
        onClick={(event) => {
          event.preventDefault();
          event.stopPropagation();
          setPinned(!isPinned);
        }}
      >
        <TipMark />
      </button>
      <div ref={bubble} id={bubbleId} popover="manual" className={styles['bubble']}>
        <div id={`${bubbleId}-text`}>
          {text && <p>{text}</p>}
          {hint && <p className={styles['hint']}>{hint}</p>}
        </div>
        {source && (
          <a href={source.url} target="_blank" rel="noopener noreferrer">
            Source: {source.label} ↗
          </a>
        )}
        {learn && <LearnLink {...learn} variant="tip" />}
      </div>
    </span>
  );
}

/** The bubble's distance from the window's edges and from the button, in pixels. */
const GAP = 8;

function placeBubble(bubble: HTMLElement, button: HTMLElement): void {
  const { left, top, bottom, width } = button.getBoundingClientRect();
  const centred = left + width / 2 - bubble.offsetWidth / 2;
  const rightmost = document.documentElement.clientWidth - bubble.offsetWidth - GAP;
  const above = top - GAP - bubble.offsetHeight;
  bubble.style.left = `${Math.max(GAP, Math.min(centred, rightmost))}px`;
  bubble.style.top = `${above >= lowestTop(button) ? above : bottom + GAP}px`;
}

/**
 * The highest place for a bubble. It must not cover the bar of figures that stays at the top of a
 * plan. In a low window that bar scrolls away.
 */
function lowestTop(button: HTMLElement): number {
  for (let around = button.parentElement; around; around = around.parentElement) {
    const bar = around.querySelector('.kpi-bar');
    if (bar) return Math.max(0, bar.getBoundingClientRect().bottom) + GAP;
  }
  return GAP;
}

/**
 * The round “i” of the help button. Texts that mention the button show this mark too, because few
 * fonts have such a character.
 */
export function TipMark() {
  return <span className={styles['mark']}>i</span>;
}
