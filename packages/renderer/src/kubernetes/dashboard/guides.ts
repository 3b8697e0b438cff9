/*
 * Lists the guides of the dashboard, each with a title, a link and a drawing that is bundled as
 * text and turned into an image address.
 */
import clusterDrawing from './guide-cluster.svg?raw';
import deployDrawing from './guide-deploy.svg?raw';
import imageDrawing from './guide-image.svg?raw';

/**
 * The encoding is needed because a raw `#` in the drawing, as in a colour, would end the data
 * address there.
 */
const toAddress = (drawing: string): string => `data:image/svg+xml,${encodeURIComponent(drawing)}`;

export const guides = [
  {
    title: 'Deploy and test Kubernetes containers using Velkor Desktop',
    image: toAddress(deployDrawing),
    link: 'https://developers.velkor.example/articles/deploy-and-test-kubernetes-containers',
  },
  {
    title: 'Working with Kubernetes in Velkor Desktop',
    image: toAddress(clusterDrawing),
    link: 'https://developers.velkor.example/articles/working-with-kubernetes',
  },
  {
    title: 'Share your local container images with a Kubernetes cluster',
    image: toAddress(imageDrawing),
    link: 'https://velkor.example/blog/sharing-images-with-kubernetes-cluster',
  },
];
