import { posix, sep } from 'node:path';

/** A part of a pattern: which letters it takes, and whether it takes any number of them. */
interface Step {
  takes(letter: string): boolean;
  /** `folders` takes whole folders: what follows it begins after a slash. */
  repeats?: 'letters' | 'folders';
}

interface Rule {
  steps: readonly Step[];
  isException: boolean;
  /** Up to which steps it has come on the way to a place, in their order. */
  reached: readonly number[];
  /** Whether it holds there, since it names that place or a folder above it. */
  isMet: boolean;
}

const isNoSlash = (letter: string): boolean => letter !== '/';

/**
 * What the owner of a folder keeps out of images, as seen from one place in it. All that a pattern can mean is followed at once,
 * a name at a time: trying one after the other could take for ever.
 */
export class IgnoreRules {
  private constructor(private readonly rules: readonly Rule[]) {}

  /** Reads the content of a `.dockerignore`. */
  static parse(text: string): IgnoreRules {
    const lines = text.replace(/^\uFEFF/, '').split('\n');
    const patterns = lines.filter(line => !line.startsWith('#')).map(line => line.trim());
    return new IgnoreRules(
      patterns.filter(Boolean).map(pattern => {
        const isException = pattern.startsWith('!');
        return createRule(pattern.slice(isException ? 1 : 0).trim(), isException);
      }),
    );
  }

  static allBut(patterns: readonly string[]): IgnoreRules {
    return new IgnoreRules([createRule('*', false), ...patterns.map(pattern => createRule(pattern, true))]);
  }

  /** The rules for what has this name here. As in Docker, one holds only from where it changes what those before it say. */
  enter(name: string): IgnoreRules {
    let isIgnored = false;
    const rules = this.rules.map(rule => {
      if (rule.isMet) {
        isIgnored = !rule.isException;
        return rule;
      }
      let { reached } = rule;
      for (const letter of name) {
        reached = follow(rule.steps, reached, letter);
        // Nothing more can come of this name.
        if (reached.every(index => rule.steps[index]?.repeats === 'folders')) break;
      }
      const isMet = rule.isException === isIgnored && reached.includes(rule.steps.length);
      if (isMet) isIgnored = !rule.isException;
      return { ...rule, isMet, reached: follow(rule.steps, reached, '/') };
    });
    return new IgnoreRules(rules.filter(({ isMet, reached }) => isMet || reached.length > 0));
  }

  /** The last rule that holds counts. */
  get isIgnored(): boolean {
    return this.rules.findLast(({ isMet }) => isMet)?.isException === false;
  }

  /** Whether something further down may be excepted from what is ignored here. */
  get hasExceptions(): boolean {
    return this.rules.some(({ isException }) => isException);
  }
}

function createRule(pattern: string, isException: boolean): Rule {
  const steps = parseSteps(posix.normalize(pattern.replaceAll(sep, '/')).replace(/^\/|\/$/g, ''));
  return { steps, isException, reached: addStep([], steps, 0), isMet: false };
}

/** `*` and `?` stand for letters of one name, `**` for any letters, and with a slash for any number of folders. */
function parseSteps(pattern: string): Step[] {
  const parts = pattern.match(/\*\*\/?|\[(?:\\.|[^\]\\])+\]|\\.|./gsu) ?? [];
  return parts.map((part): Step => {
    if (part.startsWith('**')) return { takes: () => true, repeats: part === '**' ? 'letters' : 'folders' };
    if (part === '*') return { takes: isNoSlash, repeats: 'letters' };
    if (part === '?') return { takes: isNoSlash };
    if (part.length > 1 && part.startsWith('[')) {
      const letters = new RegExp(part, 'u');
      return { takes: letter => isNoSlash(letter) && letters.test(letter) };
    }
    const wanted = [...part].at(-1);
    return { takes: letter => letter === wanted };
  });
}

function follow(steps: readonly Step[], reached: readonly number[], letter: string): readonly number[] {
  const next: number[] = [];
  for (const index of reached) {
    const step = steps[index];
    if (!step?.takes(letter)) continue;
    const isWithinFolder = step.repeats === 'folders' && letter !== '/';
    addStep(next, steps, step.repeats ? index : index + 1, isWithinFolder);
  }
  return next;
}

/** Adds the step, and what may follow at once, since a step that repeats may also take nothing. */
function addStep(reached: number[], steps: readonly Step[], index: number, isAlone = false): number[] {
  // They come in their order: what stands before the last one is there already.
  if (index <= (reached.at(-1) ?? -1)) return reached;
  reached.push(index);
  return steps[index]?.repeats && !isAlone ? addStep(reached, steps, index + 1) : reached;
}
