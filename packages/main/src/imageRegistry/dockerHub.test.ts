import { expect, test } from 'vitest';
import { isDockerHub } from './dockerHub.ts';

// It gets the password for the registry at the location.
test.each([
  ['docker.io', true],
  ['https://Registry-1.docker.io/v2/', true],
  ['docker.io.example.com', false],
  ['example.com/docker.io', false],
  ['notdocker.io:5000', false],
])('%s is Docker Hub: %s', (location, expected) => {
  expect(isDockerHub(location)).toBe(expected);
});
