interface Reason {
  readonly code: string;
  readonly message: string;
  readonly accountId?: string;
  readonly allocationId?: string;
}

/** Why the engine does not carry out an action exactly as asked. */
export function ActionReasons({ reasons }: { readonly reasons: readonly Reason[] }) {
  return (
    reasons.length > 0 && (
      <ul>
        {reasons.map(({ code, message, accountId, allocationId }) => (
          <li key={`${code} ${accountId} ${allocationId}`}>
            {code}: {message}
          </li>
        ))}
      </ul>
    )
  );
}
