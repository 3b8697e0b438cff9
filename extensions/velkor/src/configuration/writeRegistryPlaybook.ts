import { lstat, mkdir } from 'node:fs/promises';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '@velkor-desktop/system/replaceFile';

/**
 * Writes the playbook that links the user's `registries.conf` into a new machine. It runs there as root, so nobody else may
 * have a hand in it, though its folder lies where everybody can write.
 */
export async function writeRegistryPlaybook(pathInsideMachine: string): Promise<string> {
  let folder = tmpdir();
  for (const name of ['velkor-desktop', 'velkor-machine']) {
    folder = join(folder, name);
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const { uid } = userInfo();
    const stats = await lstat(folder);
    if (!stats.isDirectory() || (uid !== -1 && stats.uid !== uid)) {
      throw new Error(`${folder} belongs to somebody else. Remove it, then try again`);
    }
  }
  const path = join(folder, 'playbook-setup-registry-conf-file.yml');
  await replaceFile(path, renderPlaybook(pathInsideMachine), { mode: 0o600 });
  return path;
}

function renderPlaybook(pathInsideMachine: string): string {
  return `---
- name: Create a symbolic link for registries.conf from host to VM
  hosts: localhost
  become: true
  tasks:
    - name: Create symbolic link with sudo from the host
      ansible.builtin.file:
        src: ${JSON.stringify(pathInsideMachine)}
        dest: "/etc/containers/registries.conf.d/999-velkor-desktop-registries-from-host.conf"
        state: link
`;
}
