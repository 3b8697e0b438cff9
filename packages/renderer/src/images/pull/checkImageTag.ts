import { withoutDefaultRegistry } from '@velkor-desktop/core-api/images/defaultRegistry';
import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';

export interface TagCheck {
  isFound: boolean;
  warning: string;
}

/** Asks the image's registry whether it has the tag, which is `latest` when the name has none. */
export async function checkImageTag(name: string): Promise<TagCheck> {
  let tags: string[];
  try {
    tags = await window.listImageTagsInRegistry({ image: withoutDefaultRegistry(name) });
  } catch {
    // The engine may still reach a registry that doesn't answer here.
    return { isFound: false, warning: '' };
  }
  const { tag } = splitImageName(name);
  if (tag !== undefined) return { isFound: name.includes('@') || tags.includes(tag), warning: '' };
  return tags.includes('latest')
    ? { isFound: true, warning: '' }
    : {
        isFound: false,
        warning: '"latest" tag not found. You can search a tag by appending ":" to the image name',
      };
}
