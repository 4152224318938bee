/** Rejects if `answer` does not settle in time. A later result is ignored. */
export async function withinTimeLimit<T>(
  answer: Promise<T>,
  milliseconds: number,
  complaint = `No answer came within ${milliseconds} ms`,
): Promise<T> {
  const tooLate = Promise.withResolvers<never>();
  const timer = setTimeout(() => tooLate.reject(new Error(complaint)), milliseconds);
  // Waiting for an answer is no reason to keep an ending process alive.
  timer.unref();
  try {
    return await Promise.race([answer, tooLate.promise]);
  } finally {
    clearTimeout(timer);
  }
}
