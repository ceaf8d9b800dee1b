export type HttpServiceFailure =
  | 'InvalidCredentials'
  /** Every attempt failed, but the request may have reached a server. Also used if the request cannot be encoded. */
  | 'MaxAttemptsExceeded'
  /** No user is signed in. */
  | 'NoCredentials'
  /** No server could be reached, or none gave a valid response. */
  | 'ServerUnavailable'
  /** The server rejects even newly issued tokens. */
  | 'TokenExpired';
