/** What the standard headers of a C++ program bring along, as far as somebody might call a variable so. */
export const libraryNames = `
  NULL NAN INFINITY EOF FILE BUFSIZ M_PI M_E RAND_MAX errno stdin stdout stderr linux unix uint ulong ushort size_t
  abort atexit atof atoi atol basename bsearch calloc div exit free getenv index rindex labs malloc qsort random realloc
  select system remove rename rewind getc getchar getline gets getw putc putchar puts putw scanf sprintf snprintf
  fopen fclose fflush fprintf fread fwrite perror tolower toupper isalpha isdigit islower isupper isspace
  memcpy memmove memset memcmp strcat strchr strcmp strcpy strlen strstr strtod strtol strtok
  acosh asinh atan2 atanh cbrt copysign cosh drem erf exp exp2 exp10 fabs fdim finite fma fmax fmin fmod frexp gamma hypot
  isfinite isinf isnan isnormal iszero j0 j1 jn ldexp lgamma log10 log2 logb modf nan remainder rint signbit sinh tanh
  trunc y0 y1 yn`;
