/** An image that is there for one platform alone is taken for any, and the result then called one for the platform asked for. */
const WARNING = /^InvalidBaseImagePlatform: .* pulled with platform "([^"]+)".*\(line (\d+)\)$/;

/**
 * For which other platform the base image is from which a stage comes, or the last one: that of the result, or the one of which
 * the builder has warned. Nothing where the Containerfile itself names the platform.
 */
export async function findForeignBase(
  containerfile: string,
  target: string | undefined,
  warnings: readonly string[],
  otherPlatform?: string,
): Promise<string | undefined> {
  const found = warnings.flatMap(warning => {
    const [, platform, line] = WARNING.exec(warning) ?? [];
    return platform ? { platform, line: Number(line) } : [];
  });
  if (!otherPlatform && found.length === 0) return undefined;

  const { DockerfileParser } = await import('dockerfile-ast');
  const stages = DockerfileParser.parse(containerfile).getFROMs();
  const findStage = (name: string, end = stages.length): number =>
    stages.slice(0, end).findLastIndex(stage => stage.getBuildStage()?.toLowerCase() === name.toLowerCase());
  let first = target ? findStage(target) : stages.length - 1;
  for (let stage = first; stage >= 0; stage = findStage(stages[stage]?.getImage() ?? '', stage))
    first = stage;
  const base = stages[first];
  const wanted = base?.getPlatformFlag()?.getValue();
  // By the variables `TARGET…` it means the one that is asked for.
  if (wanted && !wanted.includes('TARGET')) return undefined;
  const start = base?.getRange().start.line;
  return otherPlatform ?? found.find(({ line }) => line - 1 === start)?.platform;
}
