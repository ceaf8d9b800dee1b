import { renderArg } from './Logger';

interface Quoted {
  readonly value: unknown;
  readonly after?: string;
}

/**
 * Why a value could not be read or written.
 * `place` may be logged anywhere; `message` also quotes the offending value, which can hold a customer's text or a secret.
 */
export class JsonFailure {
  readonly #quoted: Quoted | undefined; // so that no console shows it

  constructor(
    private readonly before: string,
    quoted?: Quoted,
    private readonly places = '',
  ) {
    this.#quoted = quoted;
  }

  get place(): string {
    return this.places + this.before + (this.#quoted?.after ?? '');
  }

  get message(): string {
    const quoted = this.#quoted;
    return this.places + this.before + (quoted ? renderArg(quoted.value) + (quoted.after ?? '') : '');
  }

  /** The same failure, seen from the record that holds the value. */
  in(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(this.before, this.#quoted, missing(record, field, typeName) + this.places);
  }

  static missing(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(missing(record, field, typeName));
  }

  toString(): string {
    return this.message;
  }

  /** Nor may loggers that turn objects into JSON. */
  toJSON(): object {
    return { place: this.place };
  }
}

const missing = (record: string, field: string, typeName: string) => `Failed to read ${record}.${field}: ${typeName}`;
