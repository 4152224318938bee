/** Removes accents and capitals, so that a search for "ines" finds "Inés". */
export function plainLetters(text: string): string {
  return text
    .normalize('NFD')
    .replace(/\p{Mn}/gu, '')
    .toLowerCase();
}
