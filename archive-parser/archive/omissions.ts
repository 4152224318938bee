/**
 * Data that no archive contains, and why. Every manifest has this list, and the preview of a
 * restore shows it.
 */
export const DELIBERATE_OMISSIONS = [
  omission(
    'library.db',
    'machine-bound',
    'Encrypted SQLite library file, WAL, and journals are machine-bound implementation artifacts.',
  ),
  omission(
    'library-key.bin',
    'machine-bound',
    'OS-wrapped library data key; not required for portable recovery.',
  ),
  omission(
    'os-key-store',
    'secret',
    'Secrets held by the operating system’s key store are omitted.',
  ),
  omission(
    'mcp-grants',
    'secret',
    'MCP grants and session state must be re-established on the destination machine.',
  ),
  omission(
    'connector-credentials',
    'secret',
    'Connector access tokens, passwords, and credentials must not enter a plaintext backup.',
  ),
  omission(
    'connector-provider-receipts',
    'not-applicable',
    'Replay receipts are reconstructed by exhaustive provider listing after connections are re-established; they are not portable without omitted connector credentials.',
  ),
  omission(
    'connector-config',
    'external',
    'Third-party connector configuration files are not owned or enumerated by Corvanta.',
  ),
  omission(
    'connector-run-health-history',
    'diagnostic',
    'Content-free connector run and health history is local operational diagnostic state; use the separately sanitized diagnostics export when needed.',
  ),
  omission(
    'connector-records',
    'machine-bound',
    'Connection, staging, cursor, and delivery records are machine-local operational state and are not portable without omitted connector credentials.',
  ),
  omission(
    'generated-document-receipts',
    'machine-bound',
    'Generated-document receipts index CRM document-reference exports against machine-local package saves; regenerate them by re-saving packages on the new machine.',
  ),
  omission(
    'mcp-client-config-backups',
    'secret',
    'MCP client configuration backup copies can contain credentials.',
  ),
  omission(
    'crash-logs',
    'diagnostic',
    'Crash logs may contain sensitive context and are not required for recovery.',
  ),
  omission(
    'temporary-files',
    'temporary',
    'Import/export temporary material is removed by cleanup policy.',
  ),
  omission(
    'source-documents',
    'external',
    'User-selected source documents are not copied; the archive records derived intake and evidence state.',
  ),
  omission(
    'generated-pdfs',
    'external',
    'Generated PDFs and printed packets are external outputs.',
  ),
  omission(
    'os-artifacts',
    'external',
    'OS event logs, filesystem snapshots, and sync history are not controlled by Corvanta.',
  ),
  omission('telemetry', 'not-collected', 'Kestrix has no telemetry identifiers.'),
];

/**
 * Tells apart why something is absent: `secret` marks data such as grants and credentials, while
 * `not-collected` marks data that does not exist at all, such as telemetry. Because `omission`
 * takes this type, a misspelt code in the list above does not compile. `manifestSchema` names no
 * member for omissions, so a new code needs no change there.
 */
type ReasonCode =
  | 'machine-bound'
  | 'secret'
  | 'not-applicable'
  | 'external'
  | 'diagnostic'
  | 'temporary'
  | 'not-collected';

/**
 * Must stay a function declaration. The list above calls it while the module loads, which works
 * only because declarations are hoisted; a `const` arrow function in this place would throw a
 * `ReferenceError`. `storeId` is a plain string rather than a `StoreId`, so the compiler does not
 * notice a misspelt or repeated name.
 */
function omission(storeId: string, reasonCode: ReasonCode, detail: string) {
  // These member names and texts become part of the manifest, so changing one changes the bytes
  // and the digest of new manifests. `parseCompleteExportManifest` compares a manifest with its
  // own parsed content, not with this list.
  return { storeId, reasonCode, detail };
}
