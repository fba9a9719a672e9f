set(uses partners cpp-httplib)
