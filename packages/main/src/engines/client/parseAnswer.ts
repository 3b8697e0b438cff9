/** Engines answer with JSON, but for a few texts. Whoever asks knows what the answer holds. */
export function parseAnswer(answer: string) {
  if (answer === '') return undefined;
  try {
    return JSON.parse(answer);
  } catch {
    return answer;
  }
}
