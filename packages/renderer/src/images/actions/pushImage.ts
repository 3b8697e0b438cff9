/** Ends when the registry has the image, and fails with what the engine says when it is refused. */
export function pushImage(
  engineId: string,
  repoTag: string,
  writeLine: (line: string) => void,
): Promise<void> {
  return new Promise((resolve, reject) => {
    let refusal: string | undefined;
    window
      .pushImage(engineId, repoTag, (event, text) => {
        if (event === 'data') {
          const { status }: { status?: string } = JSON.parse(text);
          if (status) writeLine(status);
        } else if (event === 'error') {
          refusal = text;
        } else if (event === 'end') {
          if (refusal === undefined) resolve();
          else reject(new Error(refusal));
        }
      })
      .catch(reject);
  });
}
