import type { AnalyzedExtension } from './AnalyzedExtension.ts';

/** A topological sort: puts each extension behind those that it depends on, and leaves the order as it is otherwise. */
export function inDependencyOrder<Extension extends Pick<AnalyzedExtension, 'id' | 'manifest'>>(
  extensions: readonly Extension[],
): Extension[] {
  const ordered = new Set<Extension>();
  const visited = new Set<Extension>();
  const visit = (extension: Extension): void => {
    // Of extensions that depend on each other, one has to come first.
    if (visited.has(extension)) return;
    visited.add(extension);
    for (const id of extension.manifest.extensionDependencies ?? []) {
      const dependency = extensions.find(other => other.id === id);
      if (dependency) visit(dependency);
    }
    ordered.add(extension);
  };
  for (const extension of extensions) visit(extension);
  return [...ordered];
}
