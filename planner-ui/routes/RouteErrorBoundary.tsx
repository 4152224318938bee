import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button, ButtonLink } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import styles from './RouteErrorBoundary.module.css';
import { RouteFallback } from './RouteFallback.tsx';

interface RouteErrorBoundaryProps {
  /** Puts what stands in for the page where the page would have put itself. */
  readonly frame?: (standIn: ReactNode) => ReactNode;
  readonly children: ReactNode;
}

interface Failure {
  readonly error: Error | null;
  readonly isReloading: boolean;
}

/** Remembered across the reload, or a page that is gone for good would reload the window for ever. */
const RELOAD_SPENT_KEY = 'corvanta.chunk-reload';

/** Stands in for a page that cannot be shown, so that the rest of the window goes on. */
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
    // biome-ignore lint/suspicious/noConsole: whoever looks into it finds it there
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

/** As it is worded when a module of the program, or its styles, are not where they were. */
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
    // Then it counted as spent before.
  }
}
