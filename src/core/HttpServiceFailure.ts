export type HttpServiceFailure =
  | 'InvalidCredentials'
  /**
   * The request may have reached a server, but every attempt failed or the user has signed out. Also used if the
   * request cannot be encoded.
   */
  | 'MaxAttemptsExceeded'
  /** No user is signed in. */
  | 'NoCredentials'
  /** No server could be reached, or none gave a valid response. */
  | 'ServerUnavailable'
  /** The server rejects even newly issued tokens, or has not confirmed the current one. */
  | 'TokenExpired';
