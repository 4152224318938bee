interface LoopbackRequest {
  readonly method?: 'GET' | 'POST';
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string;
  readonly timeoutMs: number;
  readonly signal?: AbortSignal;
}

/**
 * Sends a request to a server on this machine. Null if there is no response in time. `body` is
 * undefined if the response is not complete JSON.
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
