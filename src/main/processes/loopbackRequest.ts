interface LoopbackRequest {
  readonly method?: 'GET' | 'POST';
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string;
  readonly timeoutMs: number;
  /** Ends the request at once. */
  readonly signal?: AbortSignal;
}

/**
 * Asks a server of this machine. Null where none answers in time; an answer that is no JSON has no
 * body.
 */
export async function fetchJsonWithTimeout(
  url: string,
  { timeoutMs, signal, ...request }: LoopbackRequest,
): Promise<{ readonly ok: boolean; readonly body: unknown } | null> {
  const tooLate = new AbortController();
  const timer = setTimeout(() => tooLate.abort(), timeoutMs);
  const end = AbortSignal.any(signal ? [tooLate.signal, signal] : [tooLate.signal]);
  try {
    const response = await fetch(url, { ...request, signal: end });
    const body: unknown = await response.json().catch(() => undefined);
    return { ok: response.ok, body };
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

export const loopbackUrl = (port: number, path: string) => `http://127.0.0.1:${port}${path}`;

export const bearer = (token: string) => ({ authorization: `Bearer ${token}` });
