import { renderArg } from './Logger';

/**
 * Why a value could not be read or written.
 * `place` may be logged anywhere; `message` also quotes the offending value, which can hold a customer's text or a secret.
 */
export class JsonFailure {
  constructor(
    private readonly before: string,
    private readonly quoted?: { readonly value: unknown; readonly after?: string },
    private readonly places = '',
  ) {}

  get place(): string {
    return this.places + this.before + (this.quoted?.after ?? '');
  }

  get message(): string {
    const { places, before, quoted } = this;
    return places + before + (quoted ? renderArg(quoted.value) + (quoted.after ?? '') : '');
  }

  /** The same failure, seen from the record that holds the value. */
  in(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(this.before, this.quoted, missing(record, field, typeName) + this.places);
  }

  static missing(record: string, field: string, typeName: string): JsonFailure {
    return new JsonFailure(missing(record, field, typeName));
  }

  toString(): string {
    return this.message;
  }

  /** Consoles and loggers that turn objects into JSON must not print the value. */
  toJSON(): object {
    return { place: this.place };
  }
}

const missing = (record: string, field: string, typeName: string) => `Failed to read ${record}.${field}: ${typeName}`;
