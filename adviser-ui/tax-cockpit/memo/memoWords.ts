import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { CpaMemoUpdateInput } from '#archive-parser/records/taxRecords/cpaMemoInputs.ts';

/** The adviser's own texts in a memo, as they are in the form. */
export interface MemoWords extends Pick<CpaMemoRecord, 'title' | 'annotation' | 'advisorContact'> {
  /** One question per line. */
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

/** Returns the texts in the form in which they are sent to the library. */
export function wordsToStore(words: MemoWords): Omit<CpaMemoUpdateInput, 'expectedRevision'> {
  const { title, annotation, advisorContact } = words;
  return { title: title.trim(), questionsForCpa: questionsIn(words), annotation, advisorContact };
}
