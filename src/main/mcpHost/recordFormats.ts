import * as z from 'zod';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { planObjectSchema } from '#engine/model/planSchema.ts';

export interface PlanFault {
  /** The path to the fault: member names and list indexes, from the plan's root. */
  readonly names: readonly string[];
  readonly message: string;
}

type Format = z.core.JSONSchema.JSONSchema;

/**
 * The JSON schema of each record that has a fault. The schema of the whole plan would fill a
 * conversation.
 */
export function recordFormats(plan: JsonRecord, faults: readonly PlanFault[]): readonly string[] {
  const planFormat = z.toJSONSchema(planObjectSchema, { io: 'input', unrepresentable: 'any' });
  const formats = faults.map(({ names }) => {
    const record = recordAround(planFormat, plan, names);
    return `Format of /${record.names.join('/')}: ${JSON.stringify(shortened(record.format))}`;
  });
  return [...new Set(formats)];
}

/** The innermost record on the way to a fault. */
function recordAround(planFormat: Format, plan: JsonRecord, names: readonly string[]) {
  let format: Format | undefined = planFormat;
  let value: unknown = plan;
  let record = { names: names.slice(0, 0), format: planFormat };
  for (let depth = 0; format; depth += 1) {
    format = variantOf(format, value);
    if (format.properties) record = { names: names.slice(0, depth), format };
    const name = names[depth];
    if (name === undefined) break;
    format = (format.properties?.[name] ?? format.items) as Format | undefined;
    value = isPlainRecord(value) || Array.isArray(value) ? Reflect.get(value, name) : undefined;
  }
  return record;
}

/**
 * If a record can be of several kinds, returns the format of the kind that `value` names. If it
 * names none, returns a format that lists the possible kinds.
 */
function variantOf(format: Format, value: unknown): Format {
  const variants = (format.oneOf ?? format.anyOf ?? []).filter(({ properties }) => properties);
  const [first, ...others] = variants;
  if (!first) return format;
  const said = variants.find((variant) =>
    kindMembers(variant).every(([name, kind]) => Object(value)[name] === kind),
  );
  if (said || others.length === 0) return said ?? first;
  const [[name] = ['']] = kindMembers(first);
  const kinds = variants.flatMap((variant) =>
    kindMembers(variant).flatMap(([member, kind]) => (member === name ? [kind] : [])),
  );
  return { type: 'object', properties: { [name]: { enum: kinds } }, required: [name] };
}

/** The members by which the kinds of a record are told apart, each with its value. */
const kindMembers = ({ properties = {} }: Format): [string, Kind][] =>
  Object.entries(properties).flatMap(([name, member]) => {
    const kind = typeof member === 'object' ? member.const : undefined;
    return kind === undefined ? [] : [[name, kind]];
  });

type Kind = NonNullable<Format['enum']>[number];

const MOST_CHARS_OF_MEMBER = 2_000;

/**
 * Leaves out the formats of large records inside a record. The model gets the format of such a
 * record when a change to it is refused.
 */
function shortened(format: Format): Format {
  const members = Object.entries(format.properties ?? {}).map(([name, member]) => {
    const isLong = JSON.stringify(member).length > MOST_CHARS_OF_MEMBER;
    return [name, isLong ? { description: LONG_FORMAT } : member];
  });
  return { ...format, properties: Object.fromEntries(members) };
}

const LONG_FORMAT = 'Has a long format of its own, which is told when one is refused.';
