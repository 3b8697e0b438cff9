import type { AnalyzedExtension } from './AnalyzedExtension.ts';

/** Puts each extension behind those that it depends on, and leaves the order as it is otherwise. */
export function inDependencyOrder(extensions: readonly AnalyzedExtension[]): AnalyzedExtension[] {
  const ordered = new Set<AnalyzedExtension>();
  const visited = new Set<AnalyzedExtension>();
  const visit = (extension: AnalyzedExtension): void => {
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
