/*
 * Checks the rows that createImageRowLister makes of images: their names and order, the status
 * they get from containers, the place of a manifest's images, and the icons and badges that views
 * contribute. The local listImageRows builds a new lister for each call, so no rows kept from an
 * earlier call play a part.
 */
import '../../testing/fakePage.ts';
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import { expect, test } from 'vitest';
import ImageIcon from '../../icons/ImageIcon.svelte';
import ManifestIcon from '../../icons/ManifestIcon.svelte';
import { sampleImage } from '../../testing/sampleImage.ts';
import type { ImageInfoUI } from '../ImageInfoUI.ts';
import type { ImageUser } from '../ImageUtils.ts';
import { createImageRowLister } from './createImageRowLister.ts';

const context = new ContextValues();
const listImageRows = (
  images: readonly EngineImageInfo[],
  ...rest: Parameters<typeof createImageRowLister>
): ImageInfoUI[] => createImageRowLister(...rest)(images);
/**
 * By default this container uses the sample image by its name web:1; a case overrides just the
 * fields it is about.
 */
const user = (fields: Partial<ImageUser> = {}): ImageUser => ({
  ...{ engineId: 'docker.a', imageId: 'sha256:123', image: 'web:1' },
  ...fields,
});

test('each name has a row of its own, also one with a port, and an image without names has one', () => {
  // Created runs 1, 3, 2 here, so the expected order can't come from the input but must come from
  // sorting.
  const images = [
    sampleImage({ RepoTags: ['localhost:5000/web:1', 'web:2'], Created: 1 }),
    sampleImage({ Id: 'sha256:0123456789abcdef', RepoTags: null, Created: 3 }),
    sampleImage({ Id: 'old', RepoTags: ['<none>:<none>'], Created: 2 }),
  ];
  const rows = listImageRows(images, [], context, []);
  // The tag starts after the last colon, which leaves the port 5000 in the name. The short id
  // drops "sha256:" and keeps twelve characters.
  expect(rows.map(({ shortId, name, tag, base64RepoTag }) => [shortId, name, tag, base64RepoTag])).toEqual([
    ['0123456789ab', '<none>', '', 'PG5vbmU+'],
    ['old', '<none>', '<none>', 'PG5vbmU+Ojxub25lPg=='],
    ['123', 'localhost:5000/web', '1', btoa('localhost:5000/web:1')],
    ['123', 'web', '2', btoa('web:2')],
  ]);
});

// The statuses follow the order of the names. An id or a digest singles out no name, so all rows
// of the image count as used; a name without a tag means latest. An unknown engine doesn't rule a
// container out, a different one does.
test.each<[string, ImageUser, string[] | null, string[]]>([
  ['one of the names', user(), ['web:1', 'web:2'], ['USED', 'UNUSED']],
  ['a name without its tag', user({ image: 'web' }), ['web:latest', 'web:2'], ['USED', 'UNUSED']],
  ['the id', user({ image: 'sha256:123' }), ['web:1', 'web:2'], ['USED', 'USED']],
  ['the digest', user({ image: 'web@sha256:7' }), ['web:1', 'web@sha256:7'], ['USED', 'USED']],
  ['the image of another engine', user({ engineId: 'docker.b' }), ['web:1'], ['UNUSED']],
  ['the image of an unknown engine', user({ engineId: undefined }), ['web:1'], ['USED']],
  ['another image', user({ imageId: 'sha256:4' }), ['web:1'], ['UNUSED']],
  ['an image without names', user(), null, ['USED']],
])('a container that was made from %s uses these names', (_, container, RepoTags, statuses) => {
  const rows = listImageRows([sampleImage({ RepoTags })], [container], context, []);
  expect(rows.map(({ status }) => status)).toEqual(statuses);
});

test('the images of a manifest are inside it, those of another engine stay where they are', () => {
  // The manifest refers to its member by digest: "sha256:arm" equals the member's Digest, not its
  // Id, which is "arm".
  const manifest = { isManifest: true, manifests: [{ digest: 'sha256:arm' }].map(withRest) };
  const member = { Id: 'arm', Digest: 'sha256:arm', RepoTags: ['web:arm', 'web:arm64'] };
  const rows = listImageRows(
    [sampleImage(manifest), sampleImage(member), sampleImage({ ...member, engineId: 'docker.b' })],
    [user({ imageId: 'arm', image: 'web:arm' })],
    context,
    [],
  );
  // Members are left out by engine and id together, so the same image on docker.b keeps its two
  // rows.
  expect(rows.map(({ engineId, tag, icon }) => [engineId, tag, icon])).toEqual([
    ['docker.a', '1', ManifestIcon],
    ['docker.b', 'arm', ImageIcon],
    ['docker.b', 'arm64', ImageIcon],
  ]);
  // The container has the member's id, not the manifest's. The status is right because the lister
  // hands a manifest all containers.
  expect(rows[0]?.children.map(({ tag, status }) => [tag, status])).toEqual([
    ['arm', 'USED'],
    ['arm64', 'UNUSED'],
  ]);
});

test('extensions decorate images by their labels', () => {
  const view = (viewId: string, value: ViewInfo['value']): ViewInfo => ({ extensionId: 'x', viewId, value });
  const when = 'kind in imageLabelKeys';
  // The lister drops badges/imageDetails before it looks at any image. Of the icons that are
  // references the later one wins, and "no-reference" is passed over although it comes last.
  const views = [
    view('badges/image', { when, badge: { label: 'Kind' } }),
    view('badges/imageDetails', { when, badge: { label: 'elsewhere' } }),
    // biome-ignore-start lint/suspicious/noTemplateCurlyInString: so extensions name their icons
    view('icons/image', { when, icon: '${first}' }),
    view('icons/imagesList', { when, icon: '${last}' }),
    // biome-ignore-end lint/suspicious/noTemplateCurlyInString: as above
    view('icons/image', { when, icon: 'no-reference' }),
  ];
  // The plain image comes second and shares the lister's copy of the context, so a label left over
  // from the first would decorate it too.
  const images = [sampleImage({ Labels: { kind: '1' } }), sampleImage({ Id: 'plain' })];
  expect(listImageRows(images, [], context, views).map(({ badges, icon }) => [badges, icon])).toEqual([
    [[{ label: 'Kind' }], 'velkor-desktop-icon-last'],
    [[], ImageIcon],
  ]);
});

function withRest({ digest }: { digest: string }) {
  return { digest, mediaType: '', size: 0, platform: { architecture: 'arm64', os: 'linux' } };
}
