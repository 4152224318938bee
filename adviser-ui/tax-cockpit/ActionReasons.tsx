interface Reason {
  readonly code: string;
  readonly message: string;
  readonly accountId?: string;
  readonly allocationId?: string;
}

/** Why the engine carries out an action in part, or not at all. */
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
