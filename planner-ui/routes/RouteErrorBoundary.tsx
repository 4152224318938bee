import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button, ButtonLink } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import styles from './RouteErrorBoundary.module.css';
import { RouteFallback } from './RouteFallback.tsx';

interface RouteErrorBoundaryProps {
  /** Puts a frame around the error message, because the page's own frame is gone with the page. */
  readonly frame?: (standIn: ReactNode) => ReactNode;
  readonly children: ReactNode;
}

interface Failure {
  readonly error: Error | null;
  readonly isReloading: boolean;
}

/**
 * A key in `sessionStorage`, which outlasts the reload. Otherwise a page that is permanently
 * missing would reload the window forever.
 */
const RELOAD_SPENT_KEY = 'corvanta.chunk-reload';

/**
 * Shows an error in place of a page that cannot be shown, so that the rest of the window keeps
 * working. If a file of the page is missing, as after an update, the window is reloaded instead,
 * but at most once until it is closed.
 */
export class RouteErrorBoundary extends Component<RouteErrorBoundaryProps, Failure> {
  override state: Failure = { error: null, isReloading: false };

  static getDerivedStateFromError(error: Error): Partial<Failure> {
    return { error, isReloading: isMissingPage(error) && !isReloadSpent() };
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo): void {
    if (this.state.isReloading) {
      spendReload();
      location.reload();
      return;
    }
    // biome-ignore lint/suspicious/noConsole: developers find the error on the console
    console.error('Route render error:', error, componentStack);
  }

  override render(): ReactNode {
    const { children, frame = (standIn) => standIn } = this.props;
    const { error, isReloading } = this.state;
    if (error === null) return children;
    return frame(isReloading ? <RouteFallback /> : <ErrorPage error={error} />);
  }
}

function ErrorPage({ error }: { readonly error: Error }) {
  return (
    <Card title="Something went wrong">
      <p>
        {isMissingPage(error)
          ? 'Part of the app failed to load. This can happen right after an update, or while offline. Reloading usually fixes it.'
          : 'This page hit an unexpected error. You can try reloading, or go back to the home page.'}
      </p>
      <pre className={styles['message']}>{error.message}</pre>
      <div className={styles['actions']}>
        <Button kind="main" onClick={() => location.reload()}>
          Reload
        </Button>
        <ButtonLink to="/">Home</ButtonLink>
      </div>
    </Card>
  );
}

/** Recognizes the messages for a module or style sheet of the program that could not be loaded. */
function isMissingPage({ message }: Error): boolean {
  return /dynamically imported module|preload CSS/.test(message);
}

function isReloadSpent(): boolean {
  try {
    return sessionStorage.getItem(RELOAD_SPENT_KEY) !== null;
  } catch {
    return true;
  }
}

function spendReload(): void {
  try {
    sessionStorage.setItem(RELOAD_SPENT_KEY, 'spent');
  } catch {
    // Without session storage, `isReloadSpent` returns true anyway.
  }
}
