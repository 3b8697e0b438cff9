/**
 * Hands the extension API a provider that answers an image's layers, read through the engine
 * socket that BENCH_ENGINE names.
 */
const { provider } = require('@velkor-desktop/api');

exports.activate = async ({ subscriptions }) => {
  const { readLayers } = await import('../readLayers.mjs');
  const getFilesystemLayers = async ({ Id }) => ({ layers: await readLayers(process.env.BENCH_ENGINE, Id) });
  subscriptions.push(provider.createImageFilesProvider({ getFilesystemLayers }));
};
