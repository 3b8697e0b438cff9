/*
 * Turns the text of a when-clause into a function that tells whether it holds. The text is split
 * into tokens, from which a recursive descent builds nested closures; no value is read before
 * `evaluate` hands them a reader. One parsed clause can therefore be evaluated again as values
 * change. A failure at any step travels up as `undefined`, so that a text is either read whole or
 * not at all.
 */
import type { ContextValues } from './context-values.ts';

/** What has to hold for something that an extension contributes: `isMac && !tool.isInstalled`. */
export interface WhenClause {
  evaluate(context: Pick<ContextValues, 'getValue'>): boolean;
}

/**
 * Gets a reader instead of the context, so that `deserialize` can answer the platform keys itself.
 */
type Condition = (read: (key: string) => unknown) => boolean;

/**
 * The kind keeps a quoted `'&&'` from acting as an operator and a quoted `'true'` from being the
 * boolean.
 */
type Token = { text: string; kind: 'operator' | 'word' | 'quoted' };

/**
 * Sticky, so a match must start right at `lastIndex` and nothing is skipped unseen. A single `=`
 * or `&` fits no alternative and fails the text. Words end at operator characters, which makes
 * `count<3` three tokens without any blanks.
 */
const TOKEN =
  /\s*(?:(?<operator>&&|\|\||[=!]==?|[<>]=?|[!()])|(?<word>[^\s&|=!()<>~'"]+)|'(?<single>[^']*)'|"(?<double>[^"]*)")/y;

/** Keys that are known without anybody setting them, with how a platform's name begins. */
const PLATFORMS = new Map([
  ['isMac', 'Mac'],
  ['isWindows', 'Win'],
  ['isLinux', 'Linux'],
]);

const ORDERS = new Map<string, (left: number, right: number) => boolean>([
  ['<', (left, right) => left < right],
  ['<=', (left, right) => left <= right],
  ['>', (left, right) => left > right],
  ['>=', (left, right) => left >= right],
]);

/** Reads a when-clause; gives nothing for a text that is none. */
export function deserialize(text: string, platform = navigator.platform): WhenClause | undefined {
  const tokens = tokenize(text);
  const condition = tokens && new WhenClauseParser(tokens).parse();
  if (!condition) return undefined;
  return {
    evaluate: context =>
      condition(key => {
        // The platform comes first: a context value named `isMac` is not consulted.
        const prefix = PLATFORMS.get(key);
        return prefix ? platform.startsWith(prefix) : context.getValue(key);
      }),
  };
}

function tokenize(text: string): Token[] | undefined {
  const tokens: Token[] = [];
  // Blanks are matched only in front of a token, so those at the end have to go first. An empty
  // text gives an empty list, which the parser then refuses.
  const end = text.trimEnd().length;
  for (let position = 0; position < end; position = TOKEN.lastIndex) {
    // The expression is shared and a failed match resets its `lastIndex`, so each search sets its
    // own start.
    TOKEN.lastIndex = position;
    const found = TOKEN.exec(text)?.groups;
    if (!found) return undefined;
    const { operator, word, single, double } = found;
    if (operator) tokens.push({ text: operator, kind: 'operator' });
    else if (word) tokens.push({ text: word, kind: 'word' });
    else tokens.push({ text: single ?? double ?? '', kind: 'quoted' });
  }
  return tokens;
}

/** From the loosest operator to the tightest, a method each; all give nothing where the text is no clause. */
class WhenClauseParser {
  /**
   * Index of the next token; it moves only past tokens that were accepted.
   */
  #position = 0;

  constructor(private readonly tokens: Token[]) {}

  parse(): Condition | undefined {
    const condition = this.#any();
    // Tokens left over, as the second word of `on off`, make the whole text no clause.
    return this.#position === this.tokens.length ? condition : undefined;
  }

  /**
   * Each operand is a whole `&&` list, so `on || off && off` is read as `on || (off && off)`.
   */
  #any(): Condition | undefined {
    const conditions = this.#listOf('||', () => this.#all());
    return conditions && (read => conditions.some(condition => condition(read)));
  }

  #all(): Condition | undefined {
    const conditions = this.#listOf('&&', () => this.#term());
    return conditions && (read => conditions.every(condition => condition(read)));
  }

  /**
   * A separator must be followed by another operand: `on &&` fails as a whole rather than giving
   * `on`.
   */
  #listOf(separator: string, parseOne: () => Condition | undefined): Condition[] | undefined {
    const conditions: Condition[] = [];
    do {
      const condition = parseOne();
      if (!condition) return undefined;
      conditions.push(condition);
    } while (this.#take(separator));
    return conditions;
  }

  #term(): Condition | undefined {
    if (this.#take('!')) {
      const condition = this.#take('(') ? this.#group() : this.#key();
      return condition && (read => !condition(read));
    }
    // The comparison is tried before the key, which would take the left word and leave the
    // operator over.
    return this.#take('(') ? this.#group() : (this.#comparison() ?? this.#key());
  }

  #group(): Condition | undefined {
    const condition = this.#any();
    return this.#take(')') ? condition : undefined;
  }

  /**
   * Looks at three tokens and moves on only if they form a comparison. For `on && off` it gives
   * nothing and leaves the position alone, so `#key` can still read `on`.
   */
  #comparison(): Condition | undefined {
    const [left, operator, right] = this.tokens.slice(this.#position, this.#position + 3);
    if (!left || !operator || !right || left.kind === 'operator' || right.kind === 'operator') {
      return undefined;
    }
    const condition = compare(left, operator, right);
    if (condition) this.#position += 3;
    return condition;
  }

  /**
   * A quoted text can't stand alone as a key. Unquoted `true` and `false` are constants, never
   * looked up.
   */
  #key(): Condition | undefined {
    const token = this.tokens[this.#position];
    if (token?.kind !== 'word') return undefined;
    this.#position++;
    const { text } = token;
    if (text === 'true' || text === 'false') return () => text === 'true';
    return read => Boolean(read(text));
  }

  #take(operator: string): boolean {
    const token = this.tokens[this.#position];
    const isNext = token?.kind === 'operator' && token.text === operator;
    if (isNext) this.#position++;
    return isNext;
  }
}

/**
 * The left side is read as a key even when quoted; except after `in`, the right side is plain
 * text. `in` itself arrives as a word, which is why only quoted operators are refused up front.
 */
function compare(left: Token, operator: Token, right: Token): Condition | undefined {
  if (operator.kind === 'quoted') return undefined;
  switch (operator.text) {
    case 'in':
      return read => {
        const list = read(right.text);
        // A text that names no value is itself what the list may hold.
        const value = left.kind === 'word' ? (read(left.text) ?? left.text) : left.text;
        return Array.isArray(list) && list.includes(value);
      };
    case '==':
    case '===':
      return read => isEqual(read(left.text), right);
    case '!=':
    case '!==':
      return read => !isEqual(read(left.text), right);
    default: {
      const holds = ORDERS.get(operator.text);
      // A missing value is neither less nor more than any.
      return holds && (read => holds(Number(read(left.text) ?? Number.NaN), Number(right.text)));
    }
  }
}

/**
 * Against an unquoted `true` or `false` only truthiness counts, so `missing == false` holds.
 * Otherwise the value is compared as text: the number 2 equals `2`, but a missing value doesn't
 * equal even `undefined`.
 */
function isEqual(value: unknown, { text, kind }: Token): boolean {
  if (kind === 'word' && (text === 'true' || text === 'false')) return Boolean(value) === (text === 'true');
  return value !== undefined && String(value) === text;
}
