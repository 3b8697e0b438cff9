/** What the engine knows of a container, without what the application adds. */
export async function inspectContainer({ engineId, id }: { engineId: string; id: string }): Promise<object> {
  const { engineId: _, engineName: __, ...info } = await window.getContainerInspect(engineId, id);
  return info;
}
