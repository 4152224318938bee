import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { CpaMemoUpdateInput } from '#archive-parser/records/taxRecords/cpaMemoInputs.ts';

/** What an adviser writes into a memo, as the fields have it. */
export interface MemoWords extends Pick<CpaMemoRecord, 'title' | 'annotation' | 'advisorContact'> {
  /** One a line. */
  readonly questions: string;
}

export function storedWords(memo: CpaMemoRecord): MemoWords {
  const { title, annotation, advisorContact, questionsForCpa } = memo;
  return { title, annotation, advisorContact, questions: questionsForCpa.join('\n') };
}

export const questionsIn = ({ questions }: MemoWords): string[] =>
  questions
    .split('\n')
    .map((question) => question.trim())
    .filter((question) => question !== '');

/** What the library stores of them. */
export function wordsToStore(words: MemoWords): Omit<CpaMemoUpdateInput, 'expectedRevision'> {
  const { title, annotation, advisorContact } = words;
  return { title: title.trim(), questionsForCpa: questionsIn(words), annotation, advisorContact };
}
