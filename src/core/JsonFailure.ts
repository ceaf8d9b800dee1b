import { renderArg } from './Logger';

/** The invalid value, and the text that follows it in the message. */
interface Quoted {
  readonly value: unknown;
  readonly after?: string;
}

/**
 * Why a value could not be read or written. `safeMessage` is safe to log. `message` also quotes the invalid value,
 * which may hold a secret or a customer's text.
 */
export class JsonFailure {
  readonly #quoted: Quoted | undefined; // private, so that consoles do not print it

  constructor(
    private readonly reason: string,
    quoted?: Quoted,
    private readonly path = '',
  ) {
    this.#quoted = quoted;
  }

  get safeMessage(): string {
    return this.path + this.reason + (this.#quoted?.after ?? '');
  }

  get message(): string {
    const quoted = this.#quoted;
    return this.path + this.reason + (quoted ? renderArg(quoted.value) + (quoted.after ?? '') : '');
  }

  /** Returns a copy of this failure whose path starts with the given record and field. */
  inField(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(this.reason, this.#quoted, describeField(record, field, typeName) + this.path);
  }

  static missing(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(describeField(record, field, typeName));
  }

  toString(): string {
    return this.message;
  }

  /** Omits the invalid value, because some loggers convert objects to JSON, and the value must not be logged. */
  toJSON(): object {
    return { place: this.safeMessage };
  }
}

const describeField = (record: string, field: string, typeName: string) =>
  `Failed to read ${record}.${field}: ${typeName}`;
