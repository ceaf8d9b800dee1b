import { renderArg } from './Logger';

/** The invalid value, and the text that follows it in the message. */
interface Quoted {
  readonly value: unknown;
  readonly after?: string;
}

/**
 * Why a value could not be read or written. `safeMessage` is safe to log. `message` also quotes the invalid value, which may
 * hold a text of a customer or a secret.
 */
export class JsonFailure {
  readonly #quoted: Quoted | undefined; // private, so that consoles do not print it

  constructor(
    private readonly reason: string,
    quoted?: Quoted,
    private readonly places = '',
  ) {
    this.#quoted = quoted;
  }

  get safeMessage(): string {
    return this.places + this.reason + (this.#quoted?.after ?? '');
  }

  get message(): string {
    const quoted = this.#quoted;
    return this.places + this.reason + (quoted ? renderArg(quoted.value) + (quoted.after ?? '') : '');
  }

  /** Returns this failure with the record and field that contain the value in front of its place. */
  inField(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(this.reason, this.#quoted, missing(record, field, typeName) + this.places);
  }

  static missing(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(missing(record, field, typeName));
  }

  toString(): string {
    return this.message;
  }

  /** Omits the quoted value, since some loggers convert objects to JSON. */
  toJSON(): object {
    return { place: this.safeMessage };
  }
}

const missing = (record: string, field: string, typeName: string) => `Failed to read ${record}.${field}: ${typeName}`;
