#blend Erase

vec4 Paint() { return texture(Picture, Uv) * Tint; }
