import './getRandomValues';
import { sha256 as digest } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

declare const crypto: { readonly getRandomValues: (bytes: Uint8Array) => Uint8Array };

/** Returns `count` random bytes as hexadecimal digits. */
export const randomBytes = (count: number) => bytesToHex(crypto.getRandomValues(new Uint8Array(count)));
/** Hashes a string, encoded as UTF-8. Returns 64 hexadecimal digits. */
export const sha256 = (text: string) => bytesToHex(digest(utf8ToBytes(text)));
