export type HttpServiceFailure =
  | 'InvalidCredentials'
  /**
   * The request may have reached a server, but every attempt failed or the user has signed out. Also used if the
   * request cannot be encoded.
   */
  | 'MaxAttemptsExceeded'
  /** The user is not signed in, or has signed out since the request started. */
  | 'NoCredentials'
  /** The servers could not be reached or gave no valid response. The request had no effect. */
  | 'ServerUnavailable'
  /** The server rejects even newly issued tokens, or has not confirmed the current one. */
  | 'TokenExpired';
